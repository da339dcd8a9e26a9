import { paraISO } from '@/data/calendario/fuso'
import type { Tom } from '@/data/ui/avisos/Selo'
import { ehAnual } from '@/esocial/mes/periodo'
import type { EventoEsocial } from '@/esocial/tipos'

export type SituacaoDaFolhaNoEsocial = 'aberta' | 'fechando' | 'fechada' | 'reabrindo' | 'reaberta'

export const situacoesDaCompetencia: Readonly<Record<SituacaoDaFolhaNoEsocial, { rotulo: string; tom: Tom }>> = {
  aberta: { rotulo: 'aberto', tom: 'info' },
  fechando: { rotulo: 'fechando', tom: 'info' },
  fechada: { rotulo: 'fechado', tom: 'ok' },
  reabrindo: { rotulo: 'reabrindo', tom: 'atencao' },
  reaberta: { rotulo: 'reaberto', tom: 'atencao' },
}

export interface DiferencaComOGoverno {
  item: string
  funcionarioId?: string
  nome?: string
  folhaCentavos: number
  governoCentavos: number
  diferencaCentavos: number
  dentroDaTolerancia: boolean
  causaProvavel?: string
}

export const ROTULOS_DOS_ITENS: Readonly<Record<string, string>> = {
  previdencia_total: 'Previdência',
  fgts: 'FGTS',
  salario_familia: 'Salário-família',
  salario_maternidade: 'Salário-maternidade',
  base_cp: 'Base do INSS',
  inss_segurado: 'INSS do empregado',
  base_fgts: 'Base do FGTS',
  sem_totalizador: 'Sem o totalizador do governo',
}

export interface ParteDaConferencia {
  diferencas: DiferencaComOGoverno[]
  /** Os itens que bateram. */
  conferidos: number
}

export interface ValoresDasGuias {
  origem: 'governo' | 'folha'
  dctfweb: {
    previdenciaCentavos: number
    deducoesCentavos: number
    /** Nulo até o governo devolver o S-5012. */
    irrfCentavos: number | null
    totalCentavos: number
  }
  fgtsCentavos: number
  codigosDeReceita?: { chave: string; rotulo: string; texto: string }[]
  avisos: string[]
}

export interface TotaisDoMes {
  trabalhadores: number
  baseCp: number
  baseFgts: number
  /** As linhas que ficaram fora das somas. */
  ilegiveis: number
  inssSegurados: number
  salarioFamilia: number
  salarioMaternidade?: number
  inssPatronal: number
  fgts: number
  patronalEstimado: boolean
}

export interface ConferenciaComOGoverno {
  trabalhador?: ParteDaConferencia
  empresa?: ParteDaConferencia
  toleranciaPorPessoaCentavos?: number
  toleranciaConsolidadoCentavos?: number
  guias?: ValoresDasGuias
  totais?: TotaisDoMes
}

/** Coleção `esocial_competencias`: o mês de uma empresa no governo. Só o servidor a grava. */
export interface CompetenciaDoEsocial {
  id: string
  empresaId: string
  competencia: string
  ambiente?: string
  /** 2 é o período anual, do 13º. */
  indApuracao?: 1 | 2
  situacao: SituacaoDaFolhaNoEsocial
  atualizadaEm?: string
  conferencia?: ConferenciaComOGoverno
  /** Quantas pessoas uma pendência deixou sem o evento, na última vez em que o período foi gerado. */
  retidos?: Record<'S-1200' | 'S-1210', number>
}

/**
 * O ambiente de que se conta o que o governo aceitou. Com o eSocial desligado, ou para quem não lê em qual está, só o de verdade: um
 * ensaio não deixa nada a pagar.
 */
export const ambienteQueConta = (ambiente?: string | null): string =>
  ambiente && ambiente !== 'desligado' ? ambiente : 'producao'

/** O que o governo responde a um ensaio não se paga. */
export const ehEnsaio = (ambiente?: string | null): boolean => ambienteQueConta(ambiente) !== 'producao'

/** O registro de um mês; do 13º, com o ano no lugar dele. */
export const registroDoMes = (
  registros: readonly CompetenciaDoEsocial[],
  competencia: string,
  empresaId: string,
  ambiente?: string | null,
): CompetenciaDoEsocial | undefined =>
  registros
    .filter(r => !r.ambiente || r.ambiente === ambienteQueConta(ambiente))
    .filter(r => r.competencia === competencia && r.empresaId === empresaId)
    .filter(r => (r.indApuracao === 2) === ehAnual(competencia))
    .sort((a, b) => (a.atualizadaEm ?? '').localeCompare(b.atualizadaEm ?? ''))
    .at(-1)

const A_CAMINHO = new Set(['aguardando_dependencia', 'na_fila', 'enviado'])
const FORA_DA_CONTA = new Set(['excluido', 'substituido', 'descartado', 'cancelado'])

export const contaNoMes = ({ situacao }: Pick<EventoEsocial, 'situacao'>): boolean => !FORA_DA_CONTA.has(situacao)

export function contarEventos(eventos: readonly EventoEsocial<object>[], codigo: string) {
  const situacoes = eventos.flatMap(e => (e.codigo === codigo && contaNoMes(e) ? e.situacao : []))
  const quantos = (conta: (situacao: string) => boolean) => situacoes.filter(conta).length
  return {
    total: situacoes.length,
    aceitos: quantos(situacao => situacao === 'aceito'),
    rascunhos: quantos(situacao => situacao === 'rascunho'),
    aCaminho: quantos(situacao => A_CAMINHO.has(situacao)),
    recusados: quantos(situacao => situacao === 'rejeitado'),
  }
}

/** O que dizem os fechamentos (S-1299) e as reaberturas (S-1298) de um período. */
export function situacaoDoMesNoEsocial(eventos: readonly EventoEsocial<object>[]): SituacaoDaFolhaNoEsocial {
  const doPeriodo = eventos.filter(({ codigo }) => codigo === 'S-1299' || codigo === 'S-1298')
  const ultimo = doPeriodo
    .filter(({ situacao }) => situacao === 'aceito')
    .sort((a, b) => paraISO(a.aceitoEm).localeCompare(paraISO(b.aceitoEm)))
    .at(-1)
  const aCaminho = doPeriodo.filter(e => A_CAMINHO.has(e.situacao) && paraISO(e.criadoEm) >= paraISO(ultimo?.aceitoEm))
  if (aCaminho.length) return aCaminho.some(({ codigo }) => codigo === 'S-1298') ? 'reabrindo' : 'fechando'
  if (!ultimo) return 'aberta'
  return ultimo.codigo === 'S-1299' ? 'fechada' : 'reaberta'
}
