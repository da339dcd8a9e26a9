import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { deleteItem, setItem } from '@/data/gravacao/itens'
import { naData } from '@/data/passado/passado'
import { apagadaEm, type Instrumento, jaSeApagou } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { errosDoInstrumento, type InstrumentoEditado, instrumentoEmEdicao, instrumentoParaGravar } from './edicao'
import { quemSegue } from './quemSegue'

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

/** O nome da convenção, se apagá-la muda o que alguém já ganhou por ela; vazio quando ainda não deu nada a ninguém. */
export function oQueValiaAoApagar(instrumento: Instrumento, pessoas: readonly Funcionario[]): string {
  const { id, nome, versoes } = instrumento
  const jaValeu = versoes?.some(({ situacao, vigenteDe }) => situacao === 'ativa' && vigenteDe <= hoje())
  const porExcecao = ({ enquadramentoSindical }: Funcionario) =>
    enquadramentoSindical?.some(({ instrumentoId }) => instrumentoId === id)
  return jaValeu && (quemSegue(instrumento).length > 0 || pessoas.some(porExcecao)) ? nome : ''
}

/** O dia em que já tinha acabado uma vez, apagada ou sem ninguém: o que deu até ele, apagá-la de novo não o tira. */
function ondeJaAcabou(instrumento: Instrumento): Dia | undefined {
  // A que já se apagou com data pode ter regido só por exceção, que não está nela.
  const seguiam = (dia: Dia) =>
    !apagadaEm(instrumento, dia) && (jaSeApagou(instrumento) || quemSegue(naData(instrumento, dia)).length > 0)
  return instrumento.anteriores?.findLast(({ ate }) => seguiam(ate) && !seguiam(somarDias(ate, 1)))?.ate
}

/** A que deixa de valer num dia fica no cadastro: os meses de antes, ainda abertos, contam-se por ela. */
export async function apagarInstrumento(instrumento: Instrumento, pedido: ValeDesde = SEMPRE): Promise<string> {
  const fim = ondeJaAcabou(instrumento)
  if (pedido === SEMPRE && !fim) {
    await deleteItem('instrumentos', instrumento.id)
    return 'Convenção apagada.'
  }
  const valeDesde = fim && (pedido === SEMPRE || pedido <= fim) ? somarDias(fim, 1) : pedido
  await gravarEdicao('instrumentos', instrumento.id, instrumento, { apagada: true, valeDesde })
  return `A convenção vale só até ${diaBr(somarDias(valeDesde, -1))}, e fica no cadastro para os meses de antes.`
}

export async function restaurarInstrumento(instrumento: Instrumento, valeDesde: ValeDesde): Promise<string> {
  await gravarEdicao('instrumentos', instrumento.id, instrumento, { apagada: false, valeDesde })
  return 'Convenção restaurada.'
}
