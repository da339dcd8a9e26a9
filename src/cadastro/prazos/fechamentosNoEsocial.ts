import { agendaTributaria, mesAnoDaAgenda } from '@/data/base/agenda'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { type Dia, type Mes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { bloqueioDaConvivencia } from '@/esocial/empregador/convivencia'
import { naFolhaDoPeriodo } from '@/esocial/mes/naFolhaDoPeriodo'
import { temFolhaNoMes } from '@/folha/fechamento/folhaDoGrupo'
import { empresaNoMes } from '../contrato/empresaDeOrigem'
import { leitorDaEmpresa } from '../empresas/leitorDaEmpresa'
import { type CompetenciaDoEsocial, registroDoMes, type SituacaoDaFolhaNoEsocial } from '../esocial/competencia'
import type { Empresa, Funcionario } from '../tipos'

export interface MesesNoEsocial {
  hoje: Dia
  fichas: readonly Funcionario[]
  empresas?: readonly Empresa[]
  /** O que o governo tem do último ano das empresas que têm o eSocial ligado aqui. */
  mesesNoEsocial?: readonly CompetenciaDoEsocial[]
  /** Sem elas valem as da base desta página. */
  linhasDaBase?: readonly LinhaDeCalculo[]
}

type Linhas = MesesNoEsocial['linhasDaBase']

export const diaDoFechamento = (mes: Mes, linhas: Linhas): Dia | null =>
  agendaTributaria(mes, linhas).find(({ chave }) => chave === 'agenda.esocial.periodicos.entrega')?.dia ?? null

/** A reaberta já tinha sido entregue: fecha-se de novo até o primeiro fechamento depois de se mexer nela. */
function diaDeFecharDeNovo(mes: Mes, mexida: Dia, linhas: Linhas): Dia | null {
  const fechamentos = mesesEntre(mes, mexida).map(um => diaDoFechamento(um, linhas))
  return fechamentos.find(dia => dia && dia >= mexida) ?? diaDoFechamento(mes, linhas)
}

const folhaDe = (mes: Mes): string => `Folha de ${mesAnoDaAgenda(mes)}`

const DE_NOVO = 'Foi reaberta: fechar de novo e transmitir ao governo.'
const O_QUE_FALTA: Record<Exclude<SituacaoDaFolhaNoEsocial, 'fechada'>, string> = {
  aberta: 'Fechar e transmitir ao governo.',
  fechando: 'O fechamento foi transmitido: falta o governo aceitá-lo.',
  reabrindo: DE_NOVO,
  reaberta: DE_NOVO,
}

/** Sem ninguém a folha não se fecha, e não há o que transmitir. */
function leitorDeQuemTemFolha({ hoje, fichas, empresas = [] }: MesesNoEsocial) {
  const empresaDe = leitorDaEmpresa(empresas)
  return (empresaId: string, mes: Mes): boolean => {
    const empresa = empresas.find(({ id }) => id === empresaId)
    if (empresa && !temFolhaNoMes(empresa, mes)) return false
    return fichas.some(
      ficha => empresaDe({ empresaId: empresaNoMes(ficha, mes) }) === empresaId && !!naFolhaDoPeriodo(ficha, mes, hoje),
    )
  }
}

/** Cada mês que uma empresa transmitiu por aqui, ou devia ter transmitido: do primeiro que mandou ao que acabou. */
function mesesDaqui({ empresas = [], mesesNoEsocial = [] }: MesesNoEsocial, ultimo: Mes) {
  const mensais = mesesNoEsocial.filter(({ ambiente, indApuracao }) => ambiente === 'producao' && indApuracao !== 2)
  return [...agruparPor(mensais, ({ empresaId }) => empresaId)].flatMap(([empresaId, registros]) => {
    const { nome, esocial } = empresas.find(({ id }) => id === empresaId) ?? {}
    const envio = { ambiente: 'producao', esocialDaEmpresa: esocial, codigo: 'S-1299' } as const
    const [primeiro] = registros.map(({ competencia }) => competencia).sort()
    return mesesEntre(primeiro!, ultimo)
      .filter(competencia => !bloqueioDaConvivencia({ ...envio, competencia }))
      .map(mes => ({ empresaId, nome, mes, registro: registroDoMes(registros, mes, empresaId) }))
  })
}

/**
 * As folhas que o governo ainda não tem fechadas, de quem as transmite por aqui. De quem não transmite não se sabe: da do mês que
 * passou diz-se o dia, até ele chegar.
 */
export function fechamentosNoEsocial(base: MesesNoEsocial & { noQuadro: readonly Funcionario[] }) {
  const { hoje, noQuadro, empresas = [], linhasDaBase } = base
  const ultimo = mesAnterior(hoje.slice(0, 7))
  const temFolha = leitorDeQuemTemFolha(base)
  const daqui = mesesDaqui(base, ultimo)
  const porFechar = daqui.flatMap(({ empresaId, nome, mes, registro }) => {
    const { situacao = 'aberta', atualizadaEm } = registro ?? {}
    if (situacao === 'fechada' || !temFolha(empresaId, mes)) return []
    const mexida = ['reaberta', 'reabrindo'].includes(situacao) && lerDataIso(atualizadaEm)
    const venceEm = mexida ? diaDeFecharDeNovo(mes, mexida, linhasDaBase) : diaDoFechamento(mes, linhasDaBase)
    const sobre = [folhaDe(mes), nome].filter(Boolean).join(' · ')
    return venceEm ? { empresaId, sobre, venceEm, frase: O_QUE_FALTA[situacao] } : []
  })

  const transmitiram = new Set(daqui.flatMap(({ empresaId, mes }) => (mes === ultimo ? empresaId : [])))
  const asDeHoje = new Set(noQuadro.map(leitorDaEmpresa(empresas)))
  const haOutras = [...asDeHoje].some(empresaId => !transmitiram.has(empresaId) && temFolha(empresaId, ultimo))
  const venceEm = haOutras && diaDoFechamento(ultimo, linhasDaBase)
  const deOutras = venceEm && venceEm >= hoje ? [{ sobre: folhaDe(ultimo), venceEm, frase: O_QUE_FALTA.aberta }] : []
  return { prazos: [...porFechar, ...deOutras], haOutras }
}
