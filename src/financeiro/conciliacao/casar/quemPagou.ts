import { normalizarTexto } from '@/data/texto/basico'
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
  /**
   * `ninguem`: não se sabe, e pode ser qualquer um. `de fora`: alguém que se conhece, e não é cliente. `banco`: é dinheiro da própria
   * casa, ou um empréstimo, e não paga fatura nenhuma.
   */
  pelo: 'documento' | 'nome' | 'ninguem' | 'de fora' | 'banco'
  /** A linha diz mais do que uma pessoa. */
  emDuvida?: boolean
}

const DO_BANCO =
  /\b(emprest(imos?)?|cap(ital)? (de )?giro|resg(ate)?|res aplic|aplic(acao|acoes)?|cdb|rend(e|imentos?)?|restit(uicao)?)\b/
/** Também se chamam assim muitas firmas, e a secretaria que paga pelas outras. */
const TALVEZ_DO_BANCO = /\b(financ(iamento)?|invest(imentos?)?)\b/
/** O que alguém transferiu, ou pagou pelo seu banco, traz o nome de quem o fez. */
const DE_ALGUEM =
  /\b(pix|ted|doc|transf(erencia)?|sispag|fornec(edor(es)?)?|cobranca|boletos?|ob|ordem banc(aria)?|sec(r|ret|retaria)?|pref(eitura)?|mun(icip(io|al))?)\b/

function semNinguem(memo: string, documento?: string): QuemPagou {
  const texto = normalizarTexto(memo)
  const ehDoBanco = DO_BANCO.test(texto) || (!documento && TALVEZ_DO_BANCO.test(texto))
  return { clientes: [], pelo: ehDoBanco && !DE_ALGUEM.test(texto) ? 'banco' : 'ninguem' }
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
  if (!digitos) {
    if (!donos.length) return semNinguem(memo)
    return { clientes, pelo: clientes.length ? 'nome' : 'de fora' }
  }
  const nomeados = donosPeloNome(memo, cadastrados)
  if (!donos.length) {
    // Quem tem no cadastro outro documento só se chama do mesmo modo.
    const semDocumento = clientesDe(nomeados.filter(({ documento }) => !documento))
    return semDocumento.length ? { clientes: semDocumento, pelo: 'nome' } : semNinguem(memo, digitos)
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
