<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform" xmlns:c="urn:columns"
                exclude-result-prefixes="c">
  <xsl:import href="Common.xsl"/>

  <!-- Sights between stations come with codes, those to known points with the same in words. -->
  <c:codes>
    <c:code field="HzAngleType" code="1">Clockwise</c:code>
    <c:code field="HzAngleType" code="2">Counter Clockwise</c:code>
    <c:code field="VAngleType" code="1">Nadir</c:code>
    <c:code field="VAngleType" code="2">Zenit</c:code>
    <c:code field="VAngleType" code="3">Horizont</c:code>
    <c:code field="CompensatorOn" code="0">no</c:code>
    <c:code field="CompensatorOn" code="-1">yes</c:code>
    <c:code field="AngleCorrectionOn" code="0">no</c:code>
    <c:code field="AngleCorrectionOn" code="-1">yes</c:code>
  </c:codes>
  <xsl:variable name="codes" select="document('')/*/c:codes/c:code"/>
  <xsl:template match="HzAngleType|VAngleType|CompensatorOn|AngleCorrectionOn" mode="value">
    <xsl:variable name="word" select="$codes[@field = name(current()) and @code = current()]"/>
    <xsl:value-of select="$word"/>
    <xsl:if test="not($word)"><xsl:value-of select="."/></xsl:if>
  </xsl:template>

  <xsl:template match="TravResults" mode="content">
    <xsl:call-template name="values">
      <xsl:with-param name="limits" select="../TravToleranceLimit/*"/>
    </xsl:call-template>
  </xsl:template>
</xsl:stylesheet>
