import type { ColetorDePendencias, PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import { localDaCorrecao } from './local'
import { ErroDeCampo } from './xml'

export type ResultadoDaMontagem =
  { ok: true; xml: string; avisos: PendenciaDoEvento[] } | { ok: false; pendencias: PendenciaDoEvento[] }

/** Só escreve o documento quando nada impede; o que não puder ser escrito vira mais uma pendência. */
export function montarComPendencias(coletor: ColetorDePendencias, escrever: () => string): ResultadoDaMontagem {
  if (coletor.impedido) return { ok: false, pendencias: coletor.lista }
  try {
    return { ok: true, xml: escrever(), avisos: coletor.lista }
  } catch (erro) {
    const campo = erro instanceof ErroDeCampo ? erro.campo : 'montagem'
    const frase = `Um dado não pôde ser escrito no evento (${campo}): ${erro instanceof Error ? erro.message : erro}.`
    coletor.impede(`montagem.${campo}`, frase, localDaCorrecao.central())
    return { ok: false, pendencias: coletor.lista }
  }
}

/** A resposta de um montador a que a entrada não chegou. */
export function semEntrada(
  coletor: ColetorDePendencias,
  ...pendencia: Parameters<ColetorDePendencias['impede']>
): ResultadoDaMontagem {
  coletor.impede(...pendencia)
  return { ok: false, pendencias: coletor.lista }
}

export const pendenciasDaMontagem = (resultado: ResultadoDaMontagem): PendenciaDoEvento[] =>
  resultado.ok ? resultado.avisos : resultado.pendencias
