import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { deleteItem, setItem } from '@/data/gravacao/itens'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { errosDoInstrumento, type InstrumentoEditado, instrumentoEmEdicao, instrumentoParaGravar } from './edicao'
import { oQueSeguiam } from './quemSegue'

/** `aoAbrir` é a convenção como o formulário a recebeu; nulo para criar uma. */
export async function gravarInstrumento(
  editado: InstrumentoEditado,
  aoAbrir: Instrumento | null,
  empresas: Cadastros['empresas'],
  valeDesde: ValeDesde = SEMPRE,
): Promise<string> {
  const recusas = Object.values(errosDoInstrumento(editado, empresas)).filter(Boolean)
  if (recusas.length) throw new Error(recusas.slice(0, 3).join(' '))
  const id = aoAbrir?.id ?? `ins_${Date.now()}`
  const novo = instrumentoParaGravar(editado, id)
  const ler = (guardado: Instrumento) => instrumentoParaGravar(instrumentoEmEdicao(guardado), id)
  if (aoAbrir) await gravarEdicao('instrumentos', id, ler(aoAbrir), { ...novo, valeDesde }, { ler })
  else await setItem('instrumentos', id, { ...novo, origem: { como: 'manual', em: agoraEmISO() } })
  return 'Convenção gravada.'
}

const SEM_NINGUEM = { empresaIds: [], anexos: [], postosQueEscolheram: [] }

/** O nome da convenção, se apagá-la muda o que alguém já ganhou por ela; vazio quando ainda não deu nada a ninguém. */
export const oQueValiaAoApagar = (instrumento: Instrumento): string => {
  const jaValeu = instrumento.versoes?.some(({ situacao, vigenteDe }) => situacao === 'ativa' && vigenteDe <= hoje())
  return jaValeu ? oQueSeguiam(instrumento, SEM_NINGUEM, []) : ''
}

/** O acordo vale para quem o assinou, e por isso acaba pela vigência. */
const versoesAte = ({ versoes = [] }: Instrumento, fim: Dia): VersaoDoInstrumento[] =>
  versoes.map(versao => {
    if (versao.vigenteDe > fim) return { ...versao, situacao: 'rascunho' }
    return versao.vigenteAte > fim ? { ...versao, vigenteAte: fim } : versao
  })

/** A que deixa de valer num dia fica no cadastro: os meses de antes, ainda abertos, contam-se por ela. */
export async function apagarInstrumento(instrumento: Instrumento, valeDesde: ValeDesde = SEMPRE): Promise<string> {
  const { id, tipo } = instrumento
  if (valeDesde === SEMPRE) {
    await deleteItem('instrumentos', id)
    return 'Convenção apagada.'
  }
  const fim = somarDias(valeDesde, -1)
  const { anexos, postosQueEscolheram } = SEM_NINGUEM
  const mudanca =
    tipo === 'ACT' ? { versoes: versoesAte(instrumento, fim) } : { anexos, postosQueEscolheram, valeDesde }
  await gravarEdicao('instrumentos', id, instrumento, mudanca)
  return `A convenção vale só até ${diaBr(fim)}, e fica no cadastro para os meses de antes.`
}
