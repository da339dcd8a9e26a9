/*
 * Builds demonstration requests, one for each entry of EXEMPLOS, dated relative to the day given.
 * gerar takes the company's name from the acervo, expands each entry into a full request with its
 * conversation, and adds a draft document for the one under analysis. That request and its draft
 * point at each other through loteId and solicitacaoId.
 */
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { TELAS_DOS_CAMPOS } from '@/data/contador/mapeamentos'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { CONTADORA_DE_EXEMPLO, EMPRESA_DO_CONTADOR as empresaId } from '../convidar/demonstracao/contadores'
import { novoRascunho } from '../valores/lote'
import { LOTES } from '../valores/tipos'
import { rotuloDoQueSePede } from './pedidoDeAjuste'
import { type AtoDoContador, type MensagemDoPedido, SOLICITACOES, type SolicitacaoDeAjuste } from './solicitacao'

/**
 * dias is the age in days and resposta the accountant's single reply; gerar uses both up, so
 * neither is a field of the stored document.
 */
type Exemplo = Pick<SolicitacaoDeAjuste, 'situacao' | 'chave' | 'tela' | 'valorSugerido' | 'motivo' | 'loteId'> & {
  dias: number
  resposta?: [AtoDoContador, string]
}

const { contratos, servicos, empresa } = TELAS_DOS_CAMPOS
/**
 * Shared by the example's loteId and the draft's id; gerar also compares against it to decide
 * whether to store the draft.
 */
const RASCUNHO = 'rascunho-do-pedido'

const EXEMPLOS: Exemplo[] = [
  {
    situacao: 'aberta',
    dias: 1,
    tela: contratos,
    chave: 'retencao.sofre.iss',
    valorSugerido: 'Sim',
    motivo: 'O hospital avisou que passa a reter o ISS das nossas notas a partir do mês que vem.',
  },
  {
    situacao: 'em_analise',
    dias: 3,
    tela: servicos,
    chave: 'cnpj.carga_aproximada.municipal',
    valorSugerido: '5%',
    motivo: 'A nota sai com a carga municipal diferente da alíquota do ISS que pagamos.',
    loteId: RASCUNHO,
    resposta: ['aceitar', 'Vou conferir na tabela deste semestre.'],
  },
  {
    situacao: 'aguardando_quem_pediu',
    dias: 4,
    tela: contratos,
    chave: 'retencao.sofre.pcc',
    valorSugerido: 'não sei — conferir',
    motivo: 'Um condomínio pagou a última nota sem descontar o PIS, a COFINS e a CSLL.',
    resposta: ['perguntar', 'Qual é o contrato? Foi só nesta nota ou também nas anteriores?'],
  },
  {
    situacao: 'resolvida',
    dias: 5,
    tela: servicos,
    chave: 'cnpj.carga_aproximada.federal',
    valorSugerido: '13,45%',
    motivo: 'Saiu a tabela nova da carga tributária aproximada, e a nota ainda usa a antiga.',
    loteId: 'lote-do-valor-futuro',
    resposta: ['aceitar', ''],
  },
  {
    situacao: 'recusada',
    dias: 40,
    tela: empresa,
    chave: 'cnpj.regime_tributario',
    valorSugerido: 'Simples Nacional',
    motivo: 'Um concorrente do nosso tamanho diz que paga menos imposto no Simples.',
    resposta: ['recusar', 'A receita dos últimos doze meses passa do teto do Simples.'],
  },
]

function gerar(hoje: Dia, acervo: Acervo) {
  // The company must already be in the acervo: otherwise find gives undefined and reading nome
  // throws.
  const empresaNome = acervo<Empresa>('empresas').find(({ id }) => id === empresaId)!.nome
  const pedidoPorUid = 'exemplo-financeiro'
  const pedidoPorNome = 'Financeiro'
  return EXEMPLOS.flatMap(({ dias, resposta, ...exemplo }) => {
    // Ids stay distinct because no two examples share a situacao; a second 'aberta' would repeat
    // 'pedido-aberta'.
    const id = `pedido-${exemplo.situacao}`
    const rotulo = rotuloDoQueSePede(exemplo.chave)!
    const criadaEm = `${somarDias(hoje, -dias)}T13:20:00.000Z`
    // Same day as the opening but later, so the reply follows the request: with hoje 2030-01-10
    // and dias 3, they fall on 2030-01-07 at 13:20 and 18:05 UTC.
    const em = `${somarDias(hoje, -dias)}T18:05:00.000Z`
    const conversa: MensagemDoPedido[] = [
      { de: 'quem_pediu', nome: pedidoPorNome, em: criadaEm, texto: exemplo.motivo },
    ]
    if (resposta)
      conversa.push({ de: 'contador', nome: CONTADORA_DE_EXEMPLO.nome, em, acao: resposta[0], texto: resposta[1] })
    const pedido = { ...exemplo, id, rotulo, empresaId, empresaNome, criadaEm, conversa, pedidoPorUid, pedidoPorNome }
    const rascunho = novoRascunho(
      { empresaId, solicitacaoId: id, titulo: `Pedido de ajuste: ${rotulo}` },
      CONTADORA_DE_EXEMPLO.uid,
      em,
    )
    // The draft is computed for each example but stored only for the one whose loteId is RASCUNHO;
    // the resolved one names a lote that gerar doesn't create.
    return [
      documento(SOLICITACOES, pedido),
      ...(exemplo.loteId === RASCUNHO ? [documento(LOTES, { id: RASCUNHO, ...rascunho })] : []),
    ]
  })
}

export const parte: ParteDaDemonstracao = { depoisDe: ['contador/valores'], gerar }
