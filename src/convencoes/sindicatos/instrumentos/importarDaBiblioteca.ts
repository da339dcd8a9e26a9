/*
 * Brings one convention of the library into the registry as a draft version, for someone to check
 * and activate. The import looks for an earlier copy, settles which union it belongs to, and then
 * either adds a version to that copy or creates the instrument. Ids are derived from the library
 * record's id, which is how a later import recognises what an earlier one wrote. The union is
 * saved before the instrument, because the instrument stores its id. The returned sentence also
 * warns about topics the previous version covered and the library does not bring.
 */
import { categoriaValida, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { setItem } from '@/data/gravacao/itens'
import { emLista, normalizarTexto } from '@/data/texto/basico'
import type { Instrumento, Sindicato, VersaoDoInstrumento } from '../../instrumentos'
import { camposDaTabelaDaBiblioteca } from '../../regua/biblioteca'
import type { ReguaSindical } from '../../regua/registro'
import { ROTULOS_DOS_TEMAS, type Tema, temasDasClausulas } from '../../regua/temas'
import type { ConvencaoDaBiblioteca } from '../../tipos'
import { fimDeUmAno } from './edicao'

/**
 * A record with no type, or with one absent from this table, is saved as 'CCT' by the fallback
 * where the table is read.
 */
const TIPOS = { cct: 'CCT', act: 'ACT', sentencaNormativa: 'sentenca' } as const

/**
 * The prefix must stay equal to the one used when the instrument is created below; if they
 * differed, each import would create a new instrument instead of adding a version.
 */
export const copiaDoRegistro = ({ id }: ConvencaoDaBiblioteca, instrumentos: readonly Instrumento[]) =>
  instrumentos.find(instrumento => instrumento.id === `ins_bib_${id}`)

/**
 * A known category key becomes its display name, any other text is kept as written, and an empty
 * one takes the name of `outra`.
 */
const emComum = ({ id, categoria }: ConvencaoDaBiblioteca) => ({
  categoria: categoriaValida(categoria) ? NOMES_DAS_CATEGORIAS[categoria] : categoria || NOMES_DAS_CATEGORIAS.outra,
  origem: { como: 'biblioteca' as const, de: id, em: agoraEmISO() },
})

/** O de outra importação continua sendo o mesmo depois de mudar de nome. */
async function sindicatoDoRegistro(
  registro: ConvencaoDaBiblioteca,
  sindicatos: readonly Sindicato[],
): Promise<Sindicato> {
  const id = `sind_bib_${registro.id}`
  const nome = registro.sindicatoLaboral?.trim() || `Sindicato — ${registro.nome}`
  // The normalised name is tried before the id, so a union registered by another route is reused
  // rather than doubled. Whatever is found is returned untouched, without a write.
  const existente =
    sindicatos.find(outro => normalizarTexto(outro.nome) === normalizarTexto(nome)) ??
    sindicatos.find(outro => outro.id === id)
  if (existente) return existente
  const base = { uf: registro.uf ?? '', municipios: [...(registro.municipios ?? [])] }
  const novo: Sindicato = { id, nome, cnpj: '', tipo: 'laboral', base, ...emComum(registro) }
  await setItem('sindicatos', id, novo)
  return novo
}

/** O que se escreveu na versão que esta vem substituir, e a biblioteca não traz: ativada assim, deixaria de se pagar. */
function oQueNaoVem(registro: ConvencaoDaBiblioteca, anteriores: readonly Instrumento[]): string {
  // Picks the latest active version that starts strictly before the record. ISO dates sort
  // correctly as text: for a record from 2026-01-01, with active versions from 2024-01-01 and
  // 2025-01-01, the one from 2025 is compared. Drafts do not count, since nothing was paid by
  // them.
  const deAntes = anteriores
    .flatMap(({ versoes = [] }) => versoes)
    .filter(({ situacao, vigenteDe }) => situacao === 'ativa' && vigenteDe < registro.vigenteDe)
    .sort((a, b) => b.vigenteDe.localeCompare(a.vigenteDe))[0]
  const daTabela = camposDaTabelaDaBiblioteca(registro).map(campo => `adicionais.${campo}` as const)
  const vem = new Set<Tema>(['bibliotecaConvencaoId', 'reajuste', ...daTabela])
  const temas = temasDasClausulas(deAntes?.clausulas).filter(tema => !vem.has(tema))
  return temas.length
    ? ` A de antes trata também de ${emLista(temas.map(tema => ROTULOS_DOS_TEMAS[tema]))}: o que continua, escreva nesta.`
    : ''
}

export async function importarDaBiblioteca(
  registro: ConvencaoDaBiblioteca,
  { instrumentos, sindicatos }: ReguaSindical,
): Promise<string> {
  const { id, nome, vigenteDe } = registro
  const copia = copiaDoRegistro(registro, instrumentos)
  // Both early returns come before any write, so a refused import leaves no union behind. The
  // start date identifies the version within a copy.
  if (copia?.apagada) return `"${copia.nome}" está apagada: restaure-a na aba Convenções e importe de novo.`
  if (copia?.versoes?.some(versao => versao.vigenteDe === vigenteDe)) return 'Esta versão já está no seu cadastro.'
  // The union the copy already points to wins over the name in the record, so changing the union
  // by hand survives the next import.
  const sindicato =
    sindicatos.find(({ id }) => id === copia?.sindicatoLaboralId) ?? (await sindicatoDoRegistro(registro, sindicatos))
  const { categoria } = emComum(registro)
  const doSindicato = instrumentos.filter(
    um =>
      um.tipo !== 'ACT' &&
      um.sindicatoLaboralId === sindicato.id &&
      chaveDoNome(um.categoria) === chaveDoNome(categoria),
  )
  // An existing copy is compared with itself alone. A new 'act' replaces nothing and gets no
  // warning; the other types are compared with what the same union has in the same category,
  // leaving out the ACTs.
  const falta = oQueNaoVem(registro, copia ? [copia] : registro.tipo === 'act' ? [] : doSindicato)
  const versao: VersaoDoInstrumento = {
    id: `v_bib_${id}_${vigenteDe}`,
    vigenteDe,
    vigenteAte: registro.vigenteAte || fimDeUmAno(vigenteDe),
    situacao: 'rascunho',
    clausulas: { bibliotecaConvencaoId: id },
  }
  // The whole list of versions is sent, with the new one at the end whatever its date, so readers
  // must not take array order for date order.
  if (copia) await gravarEdicao('instrumentos', copia.id, copia, { versoes: [...(copia.versoes ?? []), versao] })
  else
    await setItem('instrumentos', `ins_bib_${id}`, {
      id: `ins_bib_${id}`,
      tipo: TIPOS[registro.tipo ?? 'cct'] ?? 'CCT',
      nome,
      sindicatoLaboralId: sindicato.id,
      sindicatoPatronalId: null,
      dataBaseMes: Number(registro.dataBaseMes) || null,
      registroMediador: registro.registroMediador || null,
      versoes: [versao],
      anexos: [],
      ...emComum(registro),
    } satisfies Instrumento)
  return `"${nome}" importada como RASCUNHO: confira, anexe às empresas e ative a versão.${falta}${sindicato.cnpj ? '' : ' Falta o CNPJ do sindicato.'}`
}
