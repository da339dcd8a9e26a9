import { type Cadastrado, donosDoDocumento, donosPeloNome, type PorDocumento } from '../linhas/donoDoDocumento'
import { documentoDoMemo } from '../linhas/memo'
import type { FuncionarioDaLinha, LinhaLida } from '../linhas/tipos'

export interface QuemSeConhece {
  /** Quem o banco pode nomear; sem ele, nunca se sabe quem pagou. */
  cadastrados?: PorDocumento
  /** Pelo CPF. */
  funcionarios?: ReadonlyMap<string, FuncionarioDaLinha>
}

export type LinhaQueEntra = Pick<LinhaLida, 'data' | 'valorCentavos' | 'memo'> &
  Partial<Pick<LinhaLida, 'documentoDigitos' | 'funcionario'>> & {
    /** De quem alguém já disse que é o dinheiro. */
    clienteId?: string | null
  }

export interface QuemPagou {
  /** Os que podem ser, do mais certo ao menos. */
  clientes: readonly string[]
  /** `ninguem`: não se sabe, e pode ser qualquer um. `de fora`: alguém que se conhece, e não é cliente. */
  pelo: 'documento' | 'nome' | 'ninguem' | 'de fora'
  /** A linha diz mais do que uma pessoa. */
  emDuvida?: boolean
}

const clientesDe = (donos: readonly Cadastrado[]) =>
  [...new Set(donos.map(({ clienteId }) => clienteId))].filter(id => id !== undefined)

/** De quem é o dinheiro que entrou, pelo que a linha diz. */
export function quemPagou(linha: LinhaQueEntra, { cadastrados, funcionarios }: QuemSeConhece): QuemPagou {
  const { memo, clienteId, documentoDigitos: digitos = documentoDoMemo(memo)?.digitos } = linha
  if (clienteId) return { clientes: [clienteId], pelo: 'documento' }
  if (!cadastrados) return { clientes: [], pelo: 'ninguem' }
  const funcionario = linha.funcionario ?? funcionarios?.get(digitos ?? '')
  const donos = donosDoDocumento({ memo, documentoDigitos: digitos, funcionario }, cadastrados)
  const clientes = clientesDe(donos)
  if (!digitos) return { clientes, pelo: clientes.length ? 'nome' : donos.length ? 'de fora' : 'ninguem' }
  const nomeados = donosPeloNome(memo, cadastrados)
  if (!donos.length) {
    // Quem tem no cadastro outro documento só se chama do mesmo modo.
    const semDocumento = clientesDe(nomeados.filter(({ documento }) => !documento))
    return { clientes: semDocumento, pelo: semDocumento.length ? 'nome' : 'ninguem' }
  }
  if (!clientes.length) return { clientes, pelo: 'de fora' }
  // O banco que liquida um boleto também põe na linha o documento dele.
  const peloNome = clientesDe(nomeados)
  const deOutro = peloNome.length > 0 && !peloNome.some(id => clientes.includes(id))
  return {
    clientes: deOutro ? [...clientes, ...peloNome] : clientes,
    pelo: 'documento',
    emDuvida: deOutro || !!funcionario,
  }
}
