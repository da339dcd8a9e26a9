import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Lotacao, Posto } from '../tipos'

/** Sem situação gravada, conta como ativa. */
export const lotacaoEmVigor = ({ status }: Pick<Lotacao, 'status'>): boolean => (status?.trim() || 'Ativo') === 'Ativo'

export const JA_ESTA_NO_POSTO = 'Esta pessoa já tem lotação ativa neste posto.'

/** Se outra das lotações da pessoa já a tem neste posto. */
export const jaEstaNoPosto = (
  { id, postoId }: Pick<Lotacao, 'postoId'> & { id?: string },
  daPessoa: readonly Lotacao[],
): boolean => daPessoa.some(outra => outra.id !== id && outra.postoId === postoId && lotacaoEmVigor(outra))

/** O dia desde o qual vale, se só se registrou depois; "" quando não se sabe. */
export const diaEmQueFoiCriada = ({ noPostoDesde, criadoEm }: Pick<Lotacao, 'noPostoDesde' | 'criadoEm'>): Dia =>
  noPostoDesde || diaNoFuso(paraMs(criadoEm))

/** "" para a que está em vigor, e para a que acabou sem carimbo. */
export const diaEmQueFoiEncerrada = ({ status, alteracaoDaEscala: carimbo }: Lotacao): Dia =>
  lotacaoEmVigor({ status }) ? '' : (carimbo?.encerradaEm ?? diaNoFuso(carimbo?.em))

/** Em que dias a pessoa deixou um posto, como empregada, no contrato que começou na `admissao`. */
export const saidasDoContrato = (lotacoes: readonly Lotacao[], admissao = ''): Dia[] =>
  lotacoes
    .flatMap(lotacao => (ehFreelancer(lotacao) ? [] : diaEmQueFoiEncerrada(lotacao)))
    .filter(dia => dia > admissao)

export const lotacaoValiaEm = (lotacao: Lotacao, dia: Dia): boolean =>
  diaEmQueFoiCriada(lotacao) <= dia && (lotacaoEmVigor(lotacao) || dia < diaEmQueFoiEncerrada(lotacao))

const temHorario = ({ horaEntrada, horaSaida }: Lotacao): number => Number(!!horaEntrada && !!horaSaida)

const porDiaria = ({ tipoJornada }: Lotacao): number => Number(ehFreelancer({ tipoJornada }))

/**
 * Quem tem várias é julgado sempre pela mesma, venha a lista na ordem que vier: a do empregado que também trabalha por diária é a do
 * seu emprego.
 */
export const desempateDasLotacoes = (a: Lotacao, b: Lotacao): number =>
  porDiaria(a) - porDiaria(b) ||
  temHorario(b) - temHorario(a) ||
  compararTexto(a.postoNome, b.postoNome) ||
  compararTexto(a.postoId, b.postoId) ||
  compararTexto(a.id, b.id)

export const lotacaoAtivaDaPessoa = (
  lotacoes: readonly Lotacao[],
  funcionarioId: string | null | undefined,
): Lotacao | undefined =>
  funcionarioId
    ? lotacoes.filter(l => l.funcionarioId === funcionarioId && lotacaoEmVigor(l)).sort(desempateDasLotacoes)[0]
    : undefined

const gravadaComoAtiva = ({ status }: Lotacao): boolean => status === 'Ativo'

/** A que o ponto e a folha leem: só conta a que foi gravada como ativa. */
export const lotacaoAtiva = (
  lotacoes: readonly Lotacao[],
  funcionarioId: string | null | undefined,
): Lotacao | undefined =>
  lotacaoAtivaDaPessoa(
    lotacoes.filter(l => l.funcionarioId === funcionarioId && gravadaComoAtiva(l)),
    funcionarioId,
  )

/** A lotação em vigor de cada pessoa, para telas com milhares delas. */
export function lotacaoAtivaPorPessoa(lotacoes: readonly Lotacao[]): ReadonlyMap<string, Lotacao> {
  const porPessoa = new Map<string, Lotacao>()
  for (const lotacao of lotacoes.filter(lotacaoEmVigor)) {
    const outra = porPessoa.get(lotacao.funcionarioId)
    if (!outra || desempateDasLotacoes(lotacao, outra) < 0) porPessoa.set(lotacao.funcionarioId, lotacao)
  }
  return porPessoa
}

export interface PostoDaPessoa {
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
}
export type LotacaoPrincipal = PostoDaPessoa & { outras: number }

export const POSTO_SEM_NOME = 'posto sem nome'
/** Pode só não ter chegado: quem o não acha não diz que falta no cadastro. */
export const CLIENTE_POR_SABER = '—'

interface OndeSeTrabalha {
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  clientes: readonly { id: string; nome?: string }[]
}

export function postosDasPessoas({ escalas, postos, clientes }: OndeSeTrabalha): Map<string, PostoDaPessoa[]> {
  const postoDe = new Map(postos.map(posto => [posto.id, posto]))
  const nomeDoCliente = new Map(clientes.map(({ id, nome }) => [id, nome]))
  const descrever = (lotacoes: readonly Lotacao[]): PostoDaPessoa[] =>
    [...new Set(lotacoes.map(({ postoId }) => postoDe.get(postoId)!))]
      .sort((a, b) => compararTexto(a.nome, b.nome))
      .map(({ id, nome, clienteId }) => ({
        postoId: id,
        postoNome: nome || POSTO_SEM_NOME,
        clienteId: clienteId ?? '',
        clienteNome: nomeDoCliente.get(clienteId) || CLIENTE_POR_SABER,
      }))
  const ativas = escalas.filter(l => gravadaComoAtiva(l) && postoDe.has(l.postoId))
  return new Map([...agruparPor(ativas, l => l.funcionarioId)].map(([id, lotacoes]) => [id, descrever(lotacoes)]))
}

/** Quem não tem posto fica de fora: a tela mostra `semLotacao()`. */
export const lotacaoPrincipalDasPessoas = (dados: OndeSeTrabalha): Map<string, LotacaoPrincipal> =>
  new Map([...postosDasPessoas(dados)].map(([id, postos]) => [id, { ...postos[0]!, outras: postos.length - 1 }]))
