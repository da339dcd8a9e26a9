interface Tributo {
  rotulo: string
  /**
   * O que a retenção é para quem emite: crédito a compensar, antecipação do tributo do período, ou nada, se o tomador só
   * recolhe o imposto no lugar dele.
   */
  credito: 'compensa' | 'antecipa' | null
  /** Enquanto o contrato não diz outra. */
  pctPadrao: number
}

/** O que um tomador retém da nota. Um tributo novo é uma linha aqui; o que mais tem de saber dele deixa de compilar. */
export const TRIBUTOS_RETIDOS = {
  inss: { rotulo: 'INSS', credito: 'compensa', pctPadrao: 11 },
  pcc: { rotulo: 'PIS/COFINS/CSLL', credito: 'antecipa', pctPadrao: 4.65 },
  irrf: { rotulo: 'IRRF', credito: 'antecipa', pctPadrao: 1 },
  iss: { rotulo: 'ISS', credito: null, pctPadrao: 5 },
} as const satisfies Record<string, Tributo>

export type TributoRetido = keyof typeof TRIBUTOS_RETIDOS

export const TRIBUTOS = Object.keys(TRIBUTOS_RETIDOS) as TributoRetido[]

/** Um valor para cada tributo: com o sufixo "Pct", em `inssPct`, `pccPct`… */
export const porTributo = <S extends string, V>(
  sufixo: S,
  valor: (tributo: TributoRetido) => V,
): Record<`${TributoRetido}${S}`, V> =>
  Object.fromEntries(TRIBUTOS.map(tributo => [tributo + sufixo, valor(tributo)])) as Record<`${TributoRetido}${S}`, V>

export const ehCredito = (tributo: TributoRetido): boolean => TRIBUTOS_RETIDOS[tributo].credito !== null

export type TipoDeAntecipacao = {
  [T in TributoRetido]: (typeof TRIBUTOS_RETIDOS)[T]['credito'] extends 'antecipa' ? T : never
}[TributoRetido]

export const ANTECIPACOES = TRIBUTOS.filter(
  (tributo): tributo is TipoDeAntecipacao => TRIBUTOS_RETIDOS[tributo].credito === 'antecipa',
)
