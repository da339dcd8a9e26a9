import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { type Ler, leitorDoAmbiente } from '@/escalas/agenda/servidor/lerDoAmbiente'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { saiuDoPosto } from '@/escalas/relatorios/livroDoPosto'
import type { Lotacao, MovimentoDoPosto, Posto } from '@/escalas/tipos'
import {
  diasDosTurnos,
  type PeriodoEmMs,
  type ServicoNoPosto,
  servicosNosPostos,
} from '@/escalas/valendo/servicosNosPostos'
import { buscasDoPonto } from '@/ponto/frequencia/registrosDoPonto'
import { idDoAjuste, situacaoLancadaSemTrabalho } from '@/ponto/frequencia/tiposDeBatida'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { leituraDe } from '@/sessao/permissoes/ator'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { depoisDaSaida, foraDoPosto, semOsTrechos } from '../horasNoPosto'
import { eraDoCliente } from './escopo'

export interface ServicoComContas extends ServicoNoPosto {
  /** Distingue duas pessoas do mesmo nome, sem dizer quem são. */
  chave: string
  /** As contas com que a pessoa entra no aplicativo. */
  uids: string[]
}

const doPar = ({ postoId, funcionarioId }: Pick<Lotacao, 'postoId' | 'funcionarioId'>) => `${postoId}|${funcionarioId}`

/** Quem saiu de um posto no período, com a escala que tinha nele: as horas de antes continuam a ser do cliente. */
async function lotacoesDeQuemSaiu(
  ler: Ler,
  doPosto: readonly Lotacao[],
  movimentos: readonly MovimentoDoPosto[],
): Promise<Lotacao[]> {
  const estao = new Set(doPosto.filter(lotacaoEmVigor).map(doPar))
  const sairam = new Map(
    movimentos
      .filter(movimento => saiuDoPosto(movimento) && !estao.has(doPar(movimento)))
      .map(movimento => [doPar(movimento), movimento]),
  )
  if (!sairam.size) return []
  const pessoas = [...new Set([...sairam.values()].map(({ funcionarioId }) => funcionarioId))]
  const delas = agruparPor(await ler('escalas', ['funcionarioId', 'in', pessoas]), l => l.funcionarioId)
  return [...sairam.values()].flatMap(({ postoId, funcionarioId }) => {
    const lotacoes = delas.get(funcionarioId) ?? []
    const era = lotacoes.find(lotacao => lotacao.postoId === postoId) ?? lotacoes.find(lotacaoEmVigor)
    return era ? { ...era, postoId, status: 'Ativo' as const } : []
  })
}

/** Os turnos dos dias em que cada posto era do cliente. */
export async function turnosDosPostos(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  clienteId: string,
  postos: readonly Posto[],
  periodo: PeriodoEmMs,
): Promise<ServicoComContas[]> {
  if (!postos.length) return []
  const ler = leitorDoAmbiente(banco, ator.orgId)
  const dias = diasDosTurnos(periodo)
  const instantes = limitesDoPeriodo(dias)
  const noPeriodo: Filtro[] = [
    ['data', '>=', dias.de],
    ['data', '<=', dias.ate],
  ]
  const nosPostos: Filtro = ['postoId', 'in', postos.map(({ id }) => id)]
  // Num posto pode haver gente de várias empresas, e nem toda a equipe cuida de todas.
  const [deHoje, daqui, movimentos] = await Promise.all([
    ler('escalas', nosPostos, ...leituraDe('escalas').linhas(ator)),
    ler('turnos', nosPostos, ...noPeriodo, ...leituraDe('turnos').linhas(ator)),
    ler('postos_movimentos', nosPostos, ['em', '>=', instantes.de], ...leituraDe('postos_movimentos').linhas(ator)),
  ])
  const emVigor = deHoje.filter(lotacaoEmVigor)
  const lotacoes = [...emVigor, ...(await lotacoesDeQuemSaiu(ler, deHoje, movimentos))]
  const pessoas = [...new Set([...lotacoes, ...daqui].map(({ funcionarioId }) => funcionarioId))]
  if (!pessoas.length) return []
  const delas: Filtro = ['funcionarioId', 'in', pessoas]
  const buscas = buscasDoPonto(dias)
  const [dasPessoas, funcionarios, ocorrencias, ferias, contas, batidas, ajustes, config] = await Promise.all([
    ler('turnos', delas, ...noPeriodo),
    ler('funcionarios_quadro', [CAMPO_ID, 'in', pessoas]),
    ler('ocorrencias', delas, ...buscas.ocorrencias.filtros),
    ler('ferias', delas, ...buscas.ferias.filtros),
    ler<PerfilDeUsuario & { id: string }>('usuarios', delas),
    ler('pontos', delas, ['data', '>=', instantes.de], ['data', '<=', instantes.ate]),
    ler<AjusteDeFrequencia>('frequencia_ajustes', delas, ...buscas.ajustes.filtros),
    banco.ler<FeriadosDoAmbiente>(`orgs/${ator.orgId}/config/dp`),
  ])
  const turnos = [...mapaPorId([...daqui, ...dasPessoas]).values()]
  const registros = { postos, lotacoes, turnos, funcionarios, ocorrencias, ferias, config }
  const lotadas = agruparPor(emVigor, doPar)
  const doLivro = agruparPor(movimentos, doPar)
  const batidasDe = agruparPor(batidas, ({ funcionarioId }) => funcionarioId)
  const naoVieram = new Set(ajustes.filter(({ status }) => situacaoLancadaSemTrabalho(status)).map(({ id }) => id))
  const postoDe = mapaPorId(postos)
  return servicosNosPostos(registros, periodo)
    .filter(({ postoId, dia }) => eraDoCliente(postoDe.get(postoId)!, clienteId, dia))
    .filter(({ funcionarioId, deMs }) => !naoVieram.has(idDoAjuste(funcionarioId, diaNoFuso(deMs))))
    .flatMap(servico => {
      const par = doPar(servico)
      return semOsTrechos(servico, [
        ...(servico.daEscala ? foraDoPosto(servico, doLivro.get(par) ?? [], lotadas.get(par)?.length ?? 0) : []),
        ...depoisDaSaida(servico, batidasDe.get(servico.funcionarioId) ?? []),
      ])
    })
    .filter(({ deMs, ateMs }) => deMs < periodo.ateMs && ateMs > periodo.deMs)
    .map(servico => ({
      ...servico,
      chave: resumoDe(`${ator.orgId}/${servico.postoId}/${servico.funcionarioId}`).slice(0, 16),
      uids: contas.filter(conta => conta.funcionarioId === servico.funcionarioId).map(({ id }) => id),
    }))
}
