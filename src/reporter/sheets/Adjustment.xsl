<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:import href="Common.xsl"/>

  <xsl:template match="TestStatistics" mode="content">
    <xsl:if test="GlobalTestVal/@Exceeds">
      <p class="x"><xsl:text>Model test: </xsl:text><xsl:value-of select="GlobalTestResult"/></p>
    </xsl:if>
    <xsl:call-template name="values"/>
  </xsl:template>
</xsl:stylesheet>
