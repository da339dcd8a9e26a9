import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type ComPassado, naData } from '@/data/passado/passado'
import { documentoFormatado, limparDocumento } from '@/data/texto/documento'
import { competenciaDaDespesa, type EscritaDeDespesa, type OperacaoEmDespesa } from '../despesa'
import { fornecedorDaDespesa } from '../fornecedores/fornecedorDaDespesa'
import type { Fornecedor } from '../fornecedores/tipos'
import { umId } from './umId'

type Campos = EscritaDeDespesa['campos']

/** O gasto num posto é da empresa do contrato dele, como eram no dia em que se gastou. */
export function leitorDaEmpresaDoPosto(t: Transacao, raiz: string) {
  type Lido = ComPassado & { contratoId?: string; empresaId?: string }
  const lidos = new Map<string, Promise<Lido | null>>()
  async function noDia(colecao: string, id: string | null | undefined, dia: Dia): Promise<Lido | null> {
    if (!umId.safeParse(id).success) return null
    const caminho = `${raiz}/${colecao}/${id}`
    if (!lidos.has(caminho)) lidos.set(caminho, t.ler<Lido>(caminho))
    const lido = await lidos.get(caminho)
    return lido ? naData(lido, dia) : null
  }
  return async (postoId: string | null | undefined, dia: Dia): Promise<string | undefined> => {
    const posto = await noDia('postos', postoId, dia)
    return (await noDia('contratos', posto?.contratoId, dia))?.empresaId
  }
}

async function lerFornecedores(t: Transacao, raiz: string, contas: readonly Campos[]): Promise<Fornecedor[]> {
  const comValor = async (campo: string, valores: string[]) =>
    valores.length
      ? t.buscar<Fornecedor>(`${raiz}/fornecedores`, { filtros: [[campo, 'in', [...new Set(valores)]]] })
      : []
  const ids = contas.flatMap(({ fornecedorId }) => fornecedorId || [])
  const documentos = contas.flatMap(conta =>
    conta.fornecedorId ? [] : limparDocumento(conta.fornecedorDocumento) || [],
  )
  const formas = documentos.flatMap(numero => [numero, documentoFormatado(numero, 'PF').texto])
  return [...mapaPorId([...(await comValor(CAMPO_ID, ids)), ...(await comValor('cnpj', formas))]).values()]
}

function doFornecedor(conta: Campos, fornecedores: readonly Fornecedor[]): Campos {
  const { fornecedorId, fornecedorNome, fornecedorDocumento } = conta
  const achado = fornecedorDaDespesa({ fornecedorId, fornecedorDocumento }, fornecedores)
  if (!achado) return {}
  const documento = fornecedorDocumento || achado.cnpj
  return {
    ...(!fornecedorId && { fornecedorId: achado.id }),
    ...(!(fornecedorId && fornecedorNome) && { fornecedorNome: achado.nome }),
    ...(documento && { fornecedorDocumento: documento }),
  }
}

/**
 * O que se sabe de uma conta nova não depende de por onde ela chegou: o fornecedor do cadastro, o CNPJ dele e a empresa que a deve
 * completam-se aqui. O que alguém disse fica, e a que já nasce com uma origem traz a sua empresa.
 */
export async function completarContas(
  t: Transacao,
  raiz: string,
  operacoes: readonly OperacaoEmDespesa[],
  guardadas: ReadonlyMap<string, unknown>,
): Promise<OperacaoEmDespesa[]> {
  const ehNova = (operacao: OperacaoEmDespesa): operacao is EscritaDeDespesa =>
    operacao.op === 'criar' && !guardadas.has(operacao.id)
  const fornecedores = await lerFornecedores(
    t,
    raiz,
    operacoes.filter(ehNova).map(({ campos }) => campos),
  )
  const empresaDoPosto = leitorDaEmpresaDoPosto(t, raiz)

  /** A que se divide por postos de duas empresas não é só de uma delas. */
  async function daEmpresa(conta: Campos): Promise<Campos> {
    const { empresaId, origem, postoId, rateio = [] } = conta
    if (empresaId || origem) return {}
    const postos = new Set([postoId, ...rateio.map(parte => parte.postoId)])
    const dia = competenciaDaDespesa(conta) ?? ''
    const empresas = await Promise.all([...postos].map(id => empresaDoPosto(id, dia)))
    const [sua, outra] = new Set(empresas.filter(Boolean))
    return sua && !outra ? { empresaId: sua } : {}
  }

  return Promise.all(
    operacoes.map(async operacao => {
      if (!ehNova(operacao)) return operacao
      const { campos } = operacao
      return {
        ...operacao,
        campos: { ...campos, ...doFornecedor(campos, fornecedores), ...(await daEmpresa(campos)) },
      }
    }),
  )
}
