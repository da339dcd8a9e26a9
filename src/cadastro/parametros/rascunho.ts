import { iguais } from '@nuvem/comum/consulta'
import { comoMapa, ehMapa } from '@nuvem/comum/valores'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import type { ParametrosDoDp } from '../parametros'

/**
 * Só o que esta pessoa mudou; de um mapa, só as chaves mudadas. O documento é de muitas telas e de muita gente: gravar
 * o formulário inteiro desfaria o que outro salvou nesse meio-tempo.
 */
export type MudancasDosParametros = Partial<ParametrosDoDp>

type Campos = Record<string, unknown>

function juntar(base: Campos, mudancas: Campos): Campos {
  const juntos = { ...base }
  for (const [chave, valor] of Object.entries(mudancas)) {
    const anterior = juntos[chave]
    juntos[chave] = ehMapa(valor) && ehMapa(anterior) ? juntar(anterior, valor) : valor
  }
  return juntos
}

/** Mapa com mapa, até o fundo, como na gravação. */
export const comAsMudancas = <T extends MudancasDosParametros>(base: T, mudancas: MudancasDosParametros): T =>
  juntar(base as Campos, mudancas) as T

const diferenca = (mudancas: Campos, guardados: Campos): Campos =>
  Object.fromEntries(
    Object.entries(mudancas).flatMap(([chave, valor]) => {
      const guardado = guardados[chave] ?? null
      if (!ehMapa(valor)) return valor === undefined || iguais(valor, guardado) ? [] : [[chave, valor]]
      const partes = diferenca(valor, ehMapa(guardado) ? guardado : {})
      return Object.keys(partes).length ? [[chave, partes]] : []
    }),
  )

/** O que voltou ao valor guardado deixa de ser mudança; `undefined` desiste dela, e quem apaga é `null`. */
export const semOQueJaVale = (mudancas: MudancasDosParametros, config: ParametrosDoDp): MudancasDosParametros =>
  diferenca(mudancas, { ...config })

export interface Rascunho {
  mudancas: MudancasDosParametros
  /** O que a pessoa via guardado quando mexeu em cada coisa. */
  sobre: ParametrosDoDp
}

const baseDe = (mudancas: Campos, sobre: Campos, config: Campos): Campos => ({
  ...config,
  ...Object.fromEntries(
    Object.entries(mudancas).map(([chave, valor]) => [
      chave,
      ehMapa(valor) ? baseDe(valor, comoMapa(sobre[chave]), comoMapa(config[chave])) : sobre[chave],
    ]),
  ),
})

/** De onde partem as mudanças seguintes: no que ainda não se mexeu, do que está guardado agora. */
export const baseDasMudancas = ({ mudancas, sobre }: Rascunho, config: ParametrosDoDp): ParametrosDoDp =>
  baseDe(mudancas as Campos, { ...sobre }, { ...config }) as unknown as ParametrosDoDp

/** Uma lista se grava inteira: a desta pessoa leva junto o que um colega fez nela desde então. */
export function mudancasEmDia({ mudancas, sobre }: Rascunho, config: ParametrosDoDp): MudancasDosParametros {
  const emDia = (Object.keys(mudancas) as (keyof ParametrosDoDp)[]).map(chave => {
    const valor = mudancas[chave]
    return [chave, Array.isArray(valor) ? juntarEdicoes<unknown>(sobre[chave], valor, config[chave]) : valor]
  })
  return Object.fromEntries(emDia)
}
