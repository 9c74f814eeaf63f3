<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:import href="Common.xsl"/>

  <!-- The model test has its critical value beside it. -->
  <xsl:template match="TestStatistics" mode="content">
    <xsl:variable name="rejected">
      <xsl:call-template name="exceeds">
        <xsl:with-param name="value" select="GlobalTestVal"/>
        <xsl:with-param name="limit" select="GlobalTestCritVal"/>
      </xsl:call-template>
    </xsl:variable>
    <xsl:if test="$rejected = 'yes'">
      <p class="x"><xsl:text>Model test: </xsl:text><xsl:value-of select="GlobalTestResult"/></p>
    </xsl:if>
    <xsl:call-template name="values"/>
  </xsl:template>
</xsl:stylesheet>
