import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { setItem } from '@/data/gravacao/itens'
import { normalizarTexto } from '@/data/texto/basico'
import { categoriaValida, NOMES_DAS_CATEGORIAS } from '../../categorias'
import type { Instrumento, Sindicato, VersaoDoInstrumento } from '../../instrumentos'
import type { ReguaSindical } from '../../regua/registro'
import type { ConvencaoDaBiblioteca } from '../../tipos'
import { fimDeUmAno } from './edicao'

const TIPOS = { cct: 'CCT', act: 'ACT', sentencaNormativa: 'sentenca' } as const

export const copiaDoRegistro = ({ id }: ConvencaoDaBiblioteca, instrumentos: readonly Instrumento[]) =>
  instrumentos.find(instrumento => instrumento.id === `ins_bib_${id}`)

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
  const existente =
    sindicatos.find(outro => normalizarTexto(outro.nome) === normalizarTexto(nome)) ??
    sindicatos.find(outro => outro.id === id)
  if (existente) return existente
  const base = { uf: registro.uf ?? '', municipios: [...(registro.municipios ?? [])] }
  const novo: Sindicato = { id, nome, cnpj: '', tipo: 'laboral', base, ...emComum(registro) }
  await setItem('sindicatos', id, novo)
  return novo
}

export async function importarDaBiblioteca(
  registro: ConvencaoDaBiblioteca,
  { instrumentos, sindicatos }: ReguaSindical,
): Promise<string> {
  const { id, nome, vigenteDe } = registro
  const copia = copiaDoRegistro(registro, instrumentos)
  if (copia?.apagada) return `"${copia.nome}" está apagada: restaure-a na aba Convenções e importe de novo.`
  if (copia?.versoes?.some(versao => versao.vigenteDe === vigenteDe)) return 'Esta versão já está no seu cadastro.'
  const sindicato =
    sindicatos.find(({ id }) => id === copia?.sindicatoLaboralId) ?? (await sindicatoDoRegistro(registro, sindicatos))
  const versao: VersaoDoInstrumento = {
    id: `v_bib_${id}_${vigenteDe}`,
    vigenteDe,
    vigenteAte: registro.vigenteAte || fimDeUmAno(vigenteDe),
    situacao: 'rascunho',
    clausulas: { bibliotecaConvencaoId: id },
  }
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
  return `"${nome}" importada como RASCUNHO: confira, anexe às empresas e ative a versão.${sindicato.cnpj ? '' : ' Falta o CNPJ do sindicato.'}`
}
