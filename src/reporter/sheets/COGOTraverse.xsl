<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:import href="Common.xsl"/>

  <!-- Straight legs have no side. -->
  <xsl:template match="Measurements" mode="content">
    <xsl:call-template name="table">
      <xsl:with-param name="rows" select="*"/>
      <xsl:with-param name="without"><xsl:if test="not(*/CP2[text()])">|Solution|</xsl:if></xsl:with-param>
    </xsl:call-template>
  </xsl:template>
  <xsl:template match="Solution[not(../CP2[text()])]" mode="value"/>
</xsl:stylesheet>
