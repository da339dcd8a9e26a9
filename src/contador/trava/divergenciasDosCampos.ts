/*
 * Compares one field of a record with the value in force for it and, when they disagree, builds
 * the divergence to be stored. It writes nothing itself; the id comes from collection, record and
 * field, so a later check can find the earlier entry.
 */
import { alcancesDaCentral, chaveDoSelo } from '@/data/contador/mapeamentos'
import { valorPorExtenso } from '../valores/textosDoValor'
import type { DivergenciaDaCentral } from '../valores/tipos'
import { type CampoDoRegistro, nomeDoRegistro, type RegistroNoAlcance } from './camposDoRegistro'
import { camposParaOValor, ILEGIVEL, temLeitura, valorNoRegistro } from './traducoes'

/** Nula quando o registro diz o que o contador publicou. */
export function divergenciaDoCampo(
  alvo: RegistroNoAlcance,
  { entrada, vigente }: CampoDoRegistro,
  agora: string,
): DivergenciaDaCentral | null {
  const { registro, empresaId } = alvo
  if (!vigente || !temLeitura(entrada)) return null
  const lido = valorNoRegistro(entrada, registro)
  // A different form is not yet a difference: if camposParaOValor would write nothing, the record
  // already says the value.
  if (lido === vigente.valor || !Object.keys(camposParaOValor(entrada, registro, vigente.valor)).length) return null
  const { colecao } = alcancesDaCentral[alvo.alcance]
  // ILEGIVEL is a symbol, which JSON would drop, so a text takes its place.
  const encontrado = lido === ILEGIVEL ? '(ilegível)' : lido
  const emTexto = (valor: unknown) =>
    valor === null && !entrada.segueALei ? '(vazio)' : valorPorExtenso(valor, vigente.unidade)
  return {
    id: `${colecao}__${registro.id}__${chaveDoSelo(entrada.campo)}`,
    empresaId,
    origem: 'religada',
    situacao: 'aberta',
    criadaEm: agora,
    colecao,
    docId: registro.id,
    chave: entrada.chave,
    campo: entrada.campo,
    valorId: vigente.id,
    encontrado,
    resumo: `${nomeDoRegistro(alvo)} — ${entrada.rotulo}: publicado ${emTexto(vigente.valor)}, encontrado ${emTexto(encontrado)}`,
  }
}
