/*
 * Fills in what incoming writes to bills leave out: the registered supplier's id, name and
 * document, and the company that owes the bill, worked out from its postos. Suppliers for the
 * whole batch are read first, then the operations are completed concurrently against that one
 * list. Company lookups share a reader, so a document several bills need is read once. Nothing is
 * written here: the caller gets the operations back in the order it gave them.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import type { ComCnpj } from '@/cadastro/empresas/mesmoEmpregador'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import {
  competenciaDaDespesa,
  type Despesa,
  type EscritaDeDespesa,
  type OperacaoEmDespesa,
  valorEstaPreso,
} from '@/data/lancamentos/despesa'
import { umId } from '@/data/servidor/umId'
import { documentoFormatado, limparDocumento } from '@/data/texto/documento'
import { empresaDoGastoNoPosto } from '../empresaDoGasto'
import { fornecedorDaDespesa } from '../fornecedores/fornecedorDaDespesa'
import type { Fornecedor } from '../fornecedores/tipos'

type Campos = EscritaDeDespesa['campos']

/** `empresaDoGastoNoPosto`, no servidor: lê-se o que faltou, e pergunta-se de novo. */
export function leitorDaEmpresaDoPosto(t: Transacao, raiz: string) {
  // Reads already started, by path: bills completed at the same time wait on the same promise
  // instead of reading twice.
  const lendo = new Map<string, Promise<unknown>>()
  const lidos = new Map<string, unknown>()
  return async (postoId: string | null | undefined, dia: Dia): Promise<string | undefined> => {
    for (;;) {
      let porLer = ''
      // Gives a synchronous rule its data: the value if it has arrived, otherwise null, after
      // starting the read and noting the path in `porLer`.
      function lido<T>(caminho: string, ler: (caminho: string) => Promise<T>): T | null {
        // `has` decides, not the value: a document that came back empty counts as read, or the
        // loop would ask for it forever.
        if (lidos.has(caminho)) return lidos.get(caminho) as T
        porLer = caminho
        if (!lendo.has(caminho))
          lendo.set(
            caminho,
            ler(caminho).then(veio => lidos.set(caminho, veio)),
          )
        return null
      }
      const empresaId = empresaDoGastoNoPosto(
        {
          // An id that fails `umId` never becomes part of a path. It answers null without a
          // pending read, so the loop can still end.
          outro: (colecao, id) =>
            umId.safeParse(id).success ? lido(`${raiz}/${colecao}/${id}`, um => t.ler<DadosCrus>(um)) : null,
          empresas: () => lido(`${raiz}/empresas`, todas => t.buscar<ComCnpj>(todas)) ?? [],
        },
        postoId,
        dia,
      )
      // With a read pending, the answer rests on a provisional null and is dropped. Each pass
      // waits for the last path found missing, then asks again with more known.
      if (!porLer) return empresaId
      await lendo.get(porLer)
    }
  }
}

async function lerFornecedores(t: Transacao, raiz: string, contas: readonly Campos[]): Promise<Fornecedor[]> {
  const comValor = async (campo: string, valores: string[]) =>
    valores.length
      ? t.buscar<Fornecedor>(`${raiz}/fornecedores`, { filtros: [[campo, 'in', [...new Set(valores)]]] })
      : []
  const ids = contas.flatMap(({ fornecedorId }) => fornecedorId || [])
  // The document is only a way to find the supplier when no id was given.
  const documentos = contas.flatMap(conta =>
    conta.fornecedorId ? [] : limparDocumento(conta.fornecedorDocumento) || [],
  )
  // The `in` filter compares exact text, so each number is searched both bare and formatted.
  const formas = documentos.flatMap(numero => [numero, documentoFormatado(numero, 'PF').texto])
  // A supplier found by both queries is kept once, by id.
  return [...mapaPorId([...(await comValor(CAMPO_ID, ids)), ...(await comValor('cnpj', formas))]).values()]
}

/**
 * Returns only the fields to add or replace. A bill with id and name but no document gains just
 * the document; one with a document and a typed name but no id gains the id and takes the
 * registered name.
 */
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
 * O que se sabe de uma conta não depende de por onde ela chegou: o fornecedor do cadastro, o CNPJ dele e a empresa que a deve
 * completam-se aqui; a empresa, também quando só depois se diz o posto, ou se corrige. O que alguém disse fica, e a que já nasce com
 * uma origem traz a sua empresa.
 */
export async function completarContas(
  t: Transacao,
  raiz: string,
  operacoes: readonly OperacaoEmDespesa[],
  guardadas: ReadonlyMap<string, Despesa>,
): Promise<OperacaoEmDespesa[]> {
  const comFornecedor = operacoes.flatMap(uma => {
    // A stored bill needs the supplier list only when the change names a supplier.
    if (uma.op === 'apagar' || (guardadas.has(uma.id) && !uma.campos.fornecedorId)) return []
    return uma.campos
  })
  const fornecedores = await lerFornecedores(t, raiz, comFornecedor)
  const empresaDoPosto = leitorDaEmpresaDoPosto(t, raiz)

  /** A que se divide por postos de duas empresas não é só de uma delas. */
  async function empresaDosPostos(
    conta: Pick<Campos, 'postoId' | 'rateio' | 'dataCompetencia' | 'dataVencimento'>,
  ): Promise<string | undefined> {
    const postos = new Set([conta.postoId, ...(conta.rateio ?? []).map(parte => parte.postoId)])
    const dia = competenciaDaDespesa(conta) ?? ''
    const empresas = await Promise.all([...postos].map(id => empresaDoPosto(id, dia)))
    // Postos without a company don't count. From e1, nothing, e1 the answer is e1; from e1, e2
    // there is a second company, so the answer is undefined.
    const [sua, outra] = new Set(empresas.filter(Boolean))
    return outra ? undefined : sua
  }

  async function daNova(campos: Campos): Promise<Campos> {
    const empresaId = campos.empresaId || campos.origem ? undefined : await empresaDosPostos(campos)
    return { ...campos, ...doFornecedor(campos, fornecedores), ...(empresaId && { empresaId }) }
  }

  async function empresaDaMudada(campos: Campos, atual: Despesa): Promise<string | undefined> {
    // Clearing the posto or sending an empty split is not a change of posto here, so the company
    // stays as it was.
    const mudaDePosto = campos.postoId || campos.rateio?.length
    // An explicit null in `empresaId` is also something said, and is respected.
    if (!mudaDePosto || campos.empresaId !== undefined || atual.origem) return
    // A que já se aprovou sem empresa voltaria à fila só por se dizer o posto.
    if (atual.empresaId ? valorEstaPreso(atual) : atual.aprovadoPor || atual.aprovacao1) return
    // A stored company that differs from what the stored postos give was not derived from them, so
    // it is not replaced.
    if (atual.empresaId && atual.empresaId !== (await empresaDosPostos(atual))) return
    // Merged with the stored bill, because a new posto may join a split that this change doesn't
    // mention.
    return empresaDosPostos({ ...atual, ...campos })
  }

  async function daMudada(campos: Campos, atual: Despesa): Promise<Campos> {
    const empresaId = await empresaDaMudada(campos, atual)
    const semDocumento = campos.fornecedorId && !campos.fornecedorDocumento && !atual.fornecedorDocumento
    return { ...campos, ...(semDocumento && doFornecedor(campos, fornecedores)), ...(empresaId && { empresaId }) }
  }

  return Promise.all(
    operacoes.map(async operacao => {
      if (operacao.op === 'apagar') return operacao
      const atual = guardadas.get(operacao.id)
      // Creating an id that already exists passes through untouched. Other operations on an id
      // absent from `guardadas` are completed as new.
      if (atual && operacao.op === 'criar') return operacao
      const campos = await (atual ? daMudada(operacao.campos, atual) : daNova(operacao.campos))
      return { ...operacao, campos }
    }),
  )
}
