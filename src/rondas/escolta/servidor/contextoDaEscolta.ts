/*
 * Gathers what the checks on a mission need to know: its people, assets and vehicles, and what
 * other missions already hold that day. The five reads run in parallel because none needs
 * another's result; the maps come afterwards, since people and vehicles both depend on the logins.
 * The source can be the database or a transaction. Ids whose record is gone are left out of the
 * maps instead of failing.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { lerVeiculo } from '@/frota/regras/veiculo'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { normalizarBem } from '../bemDaEscolta'
import { loginsPorFicha, pessoaDaEscolta, veiculoDaEscolta } from '../cadastros'
import { normalizarEscolta } from '../normalizar'
import { ocupadosNoDia, SEGURAM_O_MATERIAL } from '../ocupadosNoDia'
import { type ContextoDaEscolta, diaDaMissao, SEM_DIA } from '../pendencias'
import type { Escolta } from '../tipos'

type Fonte = Pick<Banco | Transacao, 'ler' | 'buscar'>
type AConferir = Pick<Escolta, 'id' | 'saidaPrevista' | 'viaturas'> & {
  equipe: readonly { funcionarioId: string; armaId: string; coleteId: string }[]
}

async function lerTodos<T>(fonte: Fonte, colecao: string, ids: readonly string[]): Promise<(T & { id: string })[]> {
  // Empty and repeated ids go before reading: `a1`, an empty id and `a1` again cost one read, and
  // no path ends in a bare slash.
  const lidos = await Promise.all([...new Set(ids)].filter(Boolean).map(id => fonte.ler<T>(`${colecao}/${id}`)))
  return lidos.flatMap(registro => registro ?? [])
}

/** Tudo o que `pendenciasDaMissao` pergunta aos cadastros, como está agora. */
export async function contextoDaEscolta(fonte: Fonte, orgId: string, missao: AConferir): Promise<ContextoDaEscolta> {
  const raiz = `orgs/${orgId}`
  const { equipe, viaturas, saidaPrevista } = missao
  // When this gives `SEM_DIA` there is no day on which anything could clash, so the query for
  // other missions below is skipped.
  const dia = diaDaMissao(missao)
  const fichasIds = equipe.map(({ funcionarioId }) => funcionarioId)
  const [fichas, usuarios, bens, veiculos, outras] = await Promise.all([
    lerTodos<Funcionario>(fonte, `${raiz}/funcionarios`, fichasIds),
    fonte.buscar<PerfilDeUsuario>(`${raiz}/usuarios`, { filtros: [['funcionarioId', 'in', fichasIds]] }),
    lerTodos<object>(
      fonte,
      `${raiz}/ativos`,
      equipe.flatMap(({ armaId, coleteId }) => [armaId, coleteId]),
    ),
    lerTodos<object>(
      fonte,
      `${raiz}/veiculos`,
      viaturas.map(({ veiculoId }) => veiculoId),
    ),
    dia === SEM_DIA
      ? []
      : fonte.buscar<Escolta>(`${raiz}/escoltas`, {
          filtros: [['status', 'in', [...SEGURAM_O_MATERIAL]]],
        }),
  ])
  const logins = loginsPorFicha(usuarios)
  const guarnicao = new Set(logins.values())
  return {
    pessoas: new Map(fichas.map(ficha => [ficha.id, pessoaDaEscolta(ficha, logins.get(ficha.id), dia)])),
    bens: new Map(bens.map(bem => [bem.id, normalizarBem(bem, bem.id)])),
    veiculos: new Map(veiculos.map(v => [v.id, veiculoDaEscolta(lerVeiculo(v, v.id), guarnicao)])),
    ocupados: ocupadosNoDia(
      outras.map(escolta => normalizarEscolta(escolta, escolta.id)),
      missao.id,
      saidaPrevista,
    ),
  }
}
