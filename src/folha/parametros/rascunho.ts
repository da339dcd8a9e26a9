import { iguais } from '@nuvem/comum/consulta'
import { ehMapa } from '@nuvem/comum/valores'
import type { ParametrosDoDp } from '../parametros'

/**
 * Só o que esta pessoa mudou; de um mapa, só as chaves mudadas. O documento é de muitas telas e de muita gente: gravar
 * o formulário inteiro desfaria o que outro salvou nesse meio-tempo.
 */
export type MudancasDosParametros = Partial<ParametrosDoDp>

type Campos = Record<string, unknown>

export function comAsMudancas<T extends MudancasDosParametros>(base: T, mudancas: MudancasDosParametros): T {
  const juntos: Campos = { ...base }
  for (const [chave, valor] of Object.entries(mudancas)) {
    const anterior = juntos[chave]
    juntos[chave] = ehMapa(valor) && ehMapa(anterior) ? { ...anterior, ...valor } : valor
  }
  return juntos as T
}

const diferentes = (campos: object, de: Campos) =>
  Object.entries(campos).filter(([chave, valor]) => !iguais(valor ?? null, de[chave] ?? null))

/** O que voltou ao valor guardado deixa de ser mudança. */
export function semOQueJaVale(mudancas: MudancasDosParametros, config: ParametrosDoDp): MudancasDosParametros {
  const guardados: Campos = { ...config }
  return Object.fromEntries(
    diferentes(mudancas, guardados).flatMap(([chave, valor]) => {
      const guardado = guardados[chave]
      if (!ehMapa(valor) || !ehMapa(guardado)) return [[chave, valor]]
      const partes = diferentes(valor, guardado)
      return partes.length ? [[chave, Object.fromEntries(partes)]] : []
    }),
  )
}
