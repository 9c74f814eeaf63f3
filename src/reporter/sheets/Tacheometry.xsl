<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:import href="Common.xsl"/>

  <xsl:template match="Result" mode="content">
    <xsl:call-template name="values">
      <xsl:with-param name="limits" select="../ToleranceLimit/*"/>
    </xsl:call-template>
  </xsl:template>
</xsl:stylesheet>
