import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { agendaPorPessoa } from '@/escalas/agenda/agendaPorPessoa'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { comOsTurnos, criarQuadro, diasSeguidos, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { leitorDoAmbiente } from '@/escalas/agenda/servidor/lerDoAmbiente'
import { horasDoTurno } from '@/escalas/agenda/turno'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { buscasDoPonto } from '@/ponto/frequencia/registrosDoPonto'
import { limitesDaJanela } from '@/rondas/baseamento/janelas'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/** O serviço de uma pessoa num posto: fora destas horas, onde ela está não é assunto do cliente. */
export interface ServicoNoPosto {
  postoId: string
  /** Distingue duas pessoas do mesmo nome, sem dizer quem são. */
  chave: string
  nome: string
  papel: string
  /** As contas com que a pessoa entra no aplicativo. */
  uids: string[]
  deMs: number
  ateMs: number
}

/** Quem a escala põe nestes postos, em cada turno que toca o período. */
export async function turnosDosPostos(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  postos: readonly Posto[],
  { deMs, ateMs }: { deMs: number; ateMs: number },
): Promise<ServicoNoPosto[]> {
  if (!postos.length) return []
  const raiz = `orgs/${ator.orgId}`
  const ler = leitorDoAmbiente(banco, ator.orgId)
  // O turno da noite começou na véspera.
  const de = somarDias(diaNoFuso(deMs), -1)
  const ate = diaNoFuso(ateMs)
  const noPeriodo: Filtro[] = [
    ['data', '>=', de],
    ['data', '<=', ate],
  ]
  const nosPostos: Filtro = ['postoId', 'in', postos.map(({ id }) => id)]
  const [lotacoes, daqui] = await Promise.all([
    ler<Lotacao>('escalas', nosPostos),
    ler<Turno>('turnos', nosPostos, ...noPeriodo),
  ])
  const pessoas = [...new Set([...lotacoes, ...daqui].map(({ funcionarioId }) => funcionarioId))]
  if (!pessoas.length) return []
  const delas: Filtro = ['funcionarioId', 'in', pessoas]
  const buscas = buscasDoPonto({ de, ate })
  const [dasPessoas, funcionarios, ocorrencias, ferias, contas, config] = await Promise.all([
    // Quem foi remanejado para outro posto já não está neste.
    ler<Turno>('turnos', delas, ...noPeriodo),
    ler<Funcionario>('funcionarios_quadro', [CAMPO_ID, 'in', pessoas]),
    ler<Ocorrencia>('ocorrencias', delas, ...buscas.ocorrencias.filtros),
    ler<Ferias>('ferias', delas, ...buscas.ferias.filtros),
    ler<PerfilDeUsuario & { id: string }>('usuarios', delas),
    banco.ler<FeriadosDoAmbiente>(`${raiz}/config/dp`),
  ])
  const dias = diasSeguidos(de, Math.round((Date.parse(ate) - Date.parse(de)) / 86_400_000) + 1)
  const quadro = criarQuadro({
    postos,
    escalas: lotacoes,
    // Sem as validades, como na escala que a própria pessoa vê: um documento vencido não apaga quem está no posto.
    funcionarios: funcionarios.map(({ id, nome, cargo, vinculo }) => ({ id, nome, cargo, vinculo })),
    ocorrencias,
    ferias,
    config,
    dias,
    hoje: ate,
  })
  const turnos = [...mapaPorId([...daqui, ...dasPessoas]).values()]
  return agendaPorPessoa(quadro(comOsTurnos(SEM_TURNOS, turnos)), dias).flatMap(
    ({ funcionarioId, nome, dias: itens }) =>
      itens.flatMap((doDia, i) =>
        doDia.flatMap(({ postoId, horario, funcao, situacao }): ServicoNoPosto[] => {
          const { entrada, saida } = horasDoTurno(horario)
          if ((situacao !== 'trabalha' && situacao !== 'nao-publicado') || !entrada || !saida) return []
          const limites = limitesDaJanela(dias[i]!, { inicio: entrada, fim: saida })
          if (!(limites.deMs < ateMs && limites.ateMs > deMs)) return []
          return [
            {
              postoId,
              chave: resumoDe(`${ator.orgId}/${postoId}/${funcionarioId}`).slice(0, 16),
              nome,
              papel: funcao,
              uids: contas.filter(conta => conta.funcionarioId === funcionarioId).map(({ id }) => id),
              ...limites,
            },
          ]
        }),
      ),
  )
}
