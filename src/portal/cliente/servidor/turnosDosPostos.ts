import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { leitorDoAmbiente } from '@/escalas/agenda/servidor/lerDoAmbiente'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { buscasDoPonto } from '@/ponto/frequencia/registrosDoPonto'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { diasDosTurnos, type PeriodoEmMs, type ServicoNoPosto, servicosNosPostos } from '../servicosNosPostos'

export interface ServicoComContas extends ServicoNoPosto {
  /** Distingue duas pessoas do mesmo nome, sem dizer quem são. */
  chave: string
  /** As contas com que a pessoa entra no aplicativo. */
  uids: string[]
}

export async function turnosDosPostos(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  postos: readonly Posto[],
  periodo: PeriodoEmMs,
): Promise<ServicoComContas[]> {
  if (!postos.length) return []
  const ler = leitorDoAmbiente(banco, ator.orgId)
  const dias = diasDosTurnos(periodo)
  const noPeriodo: Filtro[] = [
    ['data', '>=', dias.de],
    ['data', '<=', dias.ate],
  ]
  const nosPostos: Filtro = ['postoId', 'in', postos.map(({ id }) => id)]
  const [lotacoes, daqui] = await Promise.all([
    ler<Lotacao>('escalas', nosPostos),
    ler<Turno>('turnos', nosPostos, ...noPeriodo),
  ])
  const pessoas = [...new Set([...lotacoes, ...daqui].map(({ funcionarioId }) => funcionarioId))]
  if (!pessoas.length) return []
  const delas: Filtro = ['funcionarioId', 'in', pessoas]
  const buscas = buscasDoPonto(dias)
  const [dasPessoas, funcionarios, ocorrencias, ferias, contas, config] = await Promise.all([
    ler<Turno>('turnos', delas, ...noPeriodo),
    ler<Funcionario>('funcionarios_quadro', [CAMPO_ID, 'in', pessoas]),
    ler<Ocorrencia>('ocorrencias', delas, ...buscas.ocorrencias.filtros),
    ler<Ferias>('ferias', delas, ...buscas.ferias.filtros),
    ler<PerfilDeUsuario & { id: string }>('usuarios', delas),
    banco.ler<FeriadosDoAmbiente>(`orgs/${ator.orgId}/config/dp`),
  ])
  const turnos = [...mapaPorId([...daqui, ...dasPessoas]).values()]
  const registros = { postos, lotacoes, turnos, funcionarios, ocorrencias, ferias, config }
  return servicosNosPostos(registros, periodo).map(servico => ({
    ...servico,
    chave: resumoDe(`${ator.orgId}/${servico.postoId}/${servico.funcionarioId}`).slice(0, 16),
    uids: contas.filter(conta => conta.funcionarioId === servico.funcionarioId).map(({ id }) => id),
  }))
}
