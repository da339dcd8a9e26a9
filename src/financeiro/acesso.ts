/*
 * Declares who may read and write the finance data: `acesso` by collection, `arquivos` by folder
 * and `config` by setting. An `escreve` that gives false leads to the general refusal, while
 * `recusarSe` and `recusa` stop the write with a message of their own. The rules therefore settle
 * first whether the person has the right, and explain what is wrong with the data only to those
 * who do. The `assina` functions supply the fields that say who wrote, which the helpers above the
 * table count on.
 */
import type { MudancaDeDocumento, OutroRegistro, Procura, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type RegrasDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, naoApaga, naoMudou, soMudou } from '@nuvem/comum/mudanca'
import type { ComCnpj } from '@/cadastro/empresas/mesmoEmpregador'
import { hoje } from '@/data/calendario/fuso'
import {
  type Ator,
  atorPode,
  atorPodeAcompanhar,
  atorPodeMudar,
  doServidor,
  leituraDe,
  temPapel,
} from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { EQUIPE, QUEM_BATE_PONTO } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeVerDadosBancarios } from '@/sessao/permissoes/direitos'
import { alcancaOsPostosQueGanha, veTodosOsLocais } from '@/sessao/permissoes/limites'
import { ehDoFinanceiro, lancaDespesas } from './direitos'
import { empresaDoGastoNoPosto, recusaDaEmpresaDoPosto } from './empresaDoGasto'
import { conferirContratoDeMutuo } from './entreEmpresas/contratoDeMutuo'
import { DADOS_DE_PAGAMENTO } from './fornecedores/tipos'
import { mantemAArvoreDosCentros, mantemOPlano } from './plano/regrasDeGravacao'
import { ajustaOCaixa, gravaOsAjustesDoCaixa } from './projecao/regraDeGravacao'
import { gravaAsContasQuePagam } from './remessa/regraDeGravacao'

const doFinanceiro = (quem: Ator, mudanca: MudancaDeDocumento) => ehDoFinanceiro(quem) && atorPodeMudar(quem, mudanca)
/** O orçamento de um ano, e o contrato entre duas empresas, nascem da primeira vez que alguém os edita. */
const editaNoFinanceiro = (quem: Ator, mudanca: MudancaDeDocumento) =>
  ehDoFinanceiro(quem) && atorPodeAcompanhar(quem, mudanca)
/**
 * The same test guards the supplier documents and their file folder, so whoever loses one loses
 * the other.
 */
const cuidaDeFornecedores = (quem: Ator) => leColecaoInteira('fornecedores', quem)
const veDadosBancarios = (quem: Ator) => podeVerDadosBancarios(quem.role, quem.permissoes, quem.isSuperAdmin)

/** Quem grava um destes na conta que se repete lança também as que ela lança sozinha, e não as aprova. */
const DIZ_QUANTO_SE_PAGA = ['valorCentavos', 'fornecedorId', 'fornecedorNome', 'fornecedorDocumento', 'criadoPorUid']

/** As contas que o modelo lança sem dizer a empresa são da do posto. O desligado não lança nenhuma. */
function recusaDoQueVaiLancar(
  quem: Ator,
  { depois }: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar?: Procura,
): string | null {
  // A deletion launches nothing, and a stated company leaves no doubt to settle, so both pass
  // here.
  if (!depois || depois.empresaId || depois.ativo === false) return null
  // Handed over as a function, so the companies are searched only if the answer turns out to need
  // them; without `procurar` the list is empty.
  const empresas = () => procurar?.<ComCnpj>('empresas', []) ?? []
  return recusaDaEmpresaDoPosto(quem, empresaDoGastoNoPosto({ outro, empresas }, depois.postoId, hoje()))
}

/** O saldo de um caixa sai dos movimentos dele: não se digita, nem trocando o tipo da conta. */
function respeitaOCaixa(mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  // Looks at both sides, so that turning an account into a caixa and a caixa into an account both
  // fall under the rule.
  if (antes?.tipo !== 'caixinha' && depois?.tipo !== 'caixinha') return true
  // On creation the type is free, as there is no earlier one to keep, but the balance may not come
  // along. A new `{ tipo: 'caixinha' }` passes; giving it a `saldo` later, or the type 'corrente',
  // does not.
  return !mudou(mudanca, 'saldo') && (!antes || !mudou(mudanca, 'tipo'))
}

const podeReceber = ({ depois }: MudancaDeDocumento) =>
  !depois?.recebimentoPadrao || !!(depois.empresaId && depois.chavePix)

/**
 * Treats a new statement and a stored one apart: the stored one accepts only its note and its PDF,
 * since account, period and hash are what the duplicate check and the reconciliation of the
 * account stand on.
 */
function gravaExtrato(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura): boolean {
  const { antes, depois } = mudanca
  if (antes) return soMudou(mudanca, ['observacao', 'pdfUrl', 'pdfPath', 'pdfNome', 'atualizadoEm'])
  const conta = outro('contas_financeiras', depois?.contaId)
  // Without a hash there is nothing to compare, and the statement goes through unchecked for
  // duplicates.
  const iguais = depois?.hash ? procurar?.('extratos_importados', [['hash', '==', String(depois.hash)]]) : []
  // The same file may be imported into another account, and again into this one after the first
  // import was excluded. The document's own id is left out so that it does not clash with itself.
  if (iguais?.some(igual => igual.id !== mudanca.id && igual.contaId === depois?.contaId && !igual.excluido))
    throw recusa('Este extrato já foi importado nesta conta.')
  // The account must be found, and the importer must be the person who is writing.
  return !!conta && depois?.importadoPorUid === quem.uid
}

/**
 * The stored document is asked first: writing one's own uid into somebody else's expense does not
 * make it one's own.
 */
const gastouEle = (quem: Ator, { antes, depois }: MudancaDeDocumento) =>
  temPapel(quem, 'Admin', ...QUEM_BATE_PONTO) && (antes ?? depois)?.porUid === quem.uid

/**
 * The spender can do two things: create a pending expense and cancel it while it is pending.
 * Deleting is refused, and so is any other edit, such as a new amount.
 */
function gravaDespesaDeCampo(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  if (!depois || !gastouEle(quem, mudanca)) return false
  // Amounts are whole centavos: 30_00 is accepted, 30.5 and -1 are not, and zero is.
  if (!antes)
    return depois.situacao === 'pendente' && Number.isInteger(depois.valorCentavos) && Number(depois.valorCentavos) >= 0
  // The list includes the fields from `deQuemGastou` and `empresaDaPessoa`, as these can change
  // with the person's current company. Without them, whoever moved to another company could no
  // longer cancel an earlier expense.
  const cancela =
    depois.situacao === 'cancelada' &&
    soMudou(mudanca, ['situacao', 'canceladaEm', 'atualizadoEm', 'empresaDaPessoa', ...Object.keys(deQuemGastou(quem))])
  // Reached with a message only when the change is a proper cancellation, so a forbidden edit of
  // an approved expense still gets the general refusal.
  recusarSe(cancela && antes.situacao !== 'pendente' && 'Esta despesa já foi decidida, ou cancelada.')
  return cancela
}

/** As fotos sobem antes da despesa, que pode ainda não existir. */
function gravaFotoDeCampo(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const despesa = outro('despesas_campo', mudanca.depois?.despesaCampoId)
  // An expense that is not there yet accepts the photo; one that exists must be the person's own
  // and still pending, so that nothing is added after the decision.
  const aceitaFotos = !despesa || (despesa.porUid === quem.uid && despesa.situacao === 'pendente')
  return ehCriacao(mudanca) && gastouEle(quem, mudanca) && aceitaFotos
}

/** O gasto é da empresa da ficha de quem gastou; se a pessoa só alcança algumas, a da ficha pode nem ser uma delas. */
function deQuemGastou({ nome, perfil, permissoes }: Ator) {
  // With only e1 allowed, `empresaId` is e1 and the employee is empty. With e1 and e2 both are
  // empty, as neither company can be picked for the person. With no list, the employee from the
  // profile is what leads to the company.
  const [uma = '', outra] = permissoes?.empresasPermitidas ?? []
  return { porNome: nome, empresaId: outra ? '' : uma, funcionarioId: (!uma && perfil?.funcionarioId) || '' }
}

export const acesso: TabelaDeAcesso<Ator> = {
  despesas: {
    ...doServidor(
      'despesas',
      ['dataCompetencia'],
      ['competenciaFolha'],
      ['origem', 'categoriaId', 'versaoPonte'],
      ['origem', 'dataPagamento'],
      ['categoriaId', 'dataCompetencia'],
      ['status', 'dataVencimento'],
      ['status', 'valorCentavos'],
      ['status', 'categoriaId', 'origem'],
      ['dataVencimento'],
      ['dataPagamento'],
      ['ultimoPagamentoEm'],
      ['mesesConciliados[]'],
      ['fornecedorId'],
      ['fornecedorNome'],
      ['valorCentavos'],
      ['contaFixaId', 'competenciaFixa'],
      ['competenciaFixa'],
      ['importacao.chave'],
      ['comissao.competencia'],
      ['remessa.dataPagamento'],
    ),
    // As mudanças dizem os postos pelo nome.
    ocultos: quem => (veTodosOsLocais(quem) ? [] : ['correcoes']),
  },
  compras: doServidor('compras', ['estado'], ['temEntregaPorLancar']),
  conciliacoes: doServidor('conciliacoes', ['estado'], ['contaId'], ['ultimaAcaoEm']),
  conciliacoes_lotes: doServidor('conciliacoes_lotes', ['sessaoId']),
  transferencias: doServidor('transferencias', ['conciliacaoDe.fitid'], ['conciliacaoPara.fitid'], ['em']),
  caixa_movimentos: doServidor('caixa_movimentos', ['contaId'], ['despesaId'], ['faturaId'], ['valorCentavos']),
  financeiro_apagados: doServidor('financeiro_apagados'),
  financeiro_fechamentos: doServidor('financeiro_fechamentos'),
  // Quem decide o quê, e até quanto, é conta do servidor.
  aprovacoes: doServidor('aprovacoes', ['aprovadores[]'], ['tipo']),
  aprovacoes_decisoes: doServidor('aprovacoes_decisoes', ['dia']),
  aprovacoes_substituicoes: doServidor('aprovacoes_substituicoes', ['participantes[]'], ['fim']),
  bancos_conexoes: doServidor('bancos_conexoes'),
  bancos_transacoes: doServidor('bancos_transacoes', ['contaId', 'data']),
  contas_financeiras: {
    ...leituraDe('contas_financeiras'),
    // `pode` comes first in both refusals, so people without the right learn nothing about the
    // account from the message.
    escreve: (quem, mudanca) => {
      const pode = doFinanceiro(quem, mudanca) && naoApaga(mudanca)
      recusarSe(
        pode &&
          !respeitaOCaixa(mudanca) &&
          'O saldo de um caixa sai dos movimentos dele, e uma conta não passa a caixa, nem um caixa a conta.',
      )
      recusarSe(
        pode && !podeReceber(mudanca) && 'A conta que recebe as faturas precisa da empresa e da chave Pix dela.',
      )
      return pode
    },
    soServidor: [
      'conciliadoAte',
      'conciliadoPor',
      'conciliadoEm',
      'conciliacaoAbertaId',
      'ofxAcctId',
      'ofxBankId',
      'fitidsIgnorados',
      'ignoradosComProva',
      'ignoradosComMotivo',
      'origemDados',
      'conexaoId',
      'contaNoProvedor',
    ],
    // O saldo de um mês é o das contas que havia nele.
    lembra: { porDia: { ativo: true } },
  },
  centros_custo: {
    ...leituraDe('centros_custo'),
    escreve: (quem, mudanca, _outro, procurar) =>
      doFinanceiro(quem, mudanca) && mantemAArvoreDosCentros(mudanca, procurar),
  },
  orcamentos: {
    ...leituraDe('orcamentos'),
    // The id is the year itself, which keeps one budget for each: '2026' must carry `ano` 2026. A
    // deletion has no `ano` to match and is refused.
    escreve: (quem, mudanca) =>
      editaNoFinanceiro(quem, mudanca) && /^\d{4}$/.test(mudanca.id) && String(mudanca.depois?.ano) === mudanca.id,
  },
  // Os limites de gasto só se gravam por `gravarLimite`.
  financeiro_config: {
    ...leituraDe('financeiro_config'),
    // Of this collection, pages may write just the document 'caixa'; the others are refused
    // whatever the role.
    escreve: (quem, mudanca) => mudanca.id === 'caixa' && gravaOsAjustesDoCaixa(quem, mudanca),
    soServidor: ['ultimoAvisoEm'],
  },
  contas_fixas: {
    ...leituraDe('contas_fixas'),
    // As contas que o modelo lança levam o custo ao posto dele.
    escreve: (quem, mudanca, outro, procurar) => {
      const pode = doFinanceiro(quem, mudanca) && alcancaOsPostosQueGanha(quem, mudanca, outro)
      // Runs after the check on the posts, and gives its reason only to those who passed it.
      recusarSe(pode && recusaDoQueVaiLancar(quem, mudanca, outro, procurar))
      return pode
    },
    // Whoever changes what is paid, or to whom, becomes the creator of the recurring bill, because
    // the bills it launches count as that person's and cannot be approved by them. Correcting
    // another field leaves the creator as it was.
    assina: ({ uid }, pedidos) => {
      // Updates may name a nested field with dots, so only the part before the first dot is
      // compared.
      const trazidos = Object.keys(pedidos).map(campo => campo.split('.')[0]!)
      return trazidos.some(campo => DIZ_QUANTO_SE_PAGA.includes(campo)) ? { criadoPorUid: uid } : {}
    },
  },
  mutuos_contratos: {
    ...leituraDe('mutuos_contratos'),
    escreve: (quem, mudanca) => {
      const pode = editaNoFinanceiro(quem, mudanca) && naoApaga(mudanca)
      // `depois` exists whenever `pode` holds, since `naoApaga` is part of it. Only the first
      // problem found is shown.
      recusarSe(pode && conferirContratoDeMutuo(mudanca.depois!)[0])
      return pode
    },
    assina: assinaOsCampos({ atualizadoPor: 'nome' }),
  },
  extratos_importados: {
    ...leituraDe('extratos_importados'),
    escreve: (quem, mudanca, outro, procurar) =>
      doFinanceiro(quem, mudanca) && gravaExtrato(quem, mudanca, outro, procurar),
    assina: assinaOsCampos({ importadoPor: 'nome', importadoPorUid: 'uid', importadoPorEmail: 'email' }),
    soServidor: ['excluido'],
    indices: [['contaId', 'ate'], ['hash'], ['importadoEm']],
  },
  extratos_atividades: {
    ...leituraDe('extratos_atividades'),
    // The activity log grows by creation alone: entries are neither edited nor deleted, not even
    // by their author.
    escreve: (quem, mudanca) => ehDoFinanceiro(quem) && ehCriacao(mudanca),
    // Author and time come from the session and the server's clock, not from what the page sends.
    assina: ({ uid, nome, email }) => ({
      porUid: uid,
      porNome: nome,
      porEmail: email ?? null,
      quando: new Date().toISOString(),
    }),
    indices: [['quando']],
  },
  fornecedores: {
    ...leituraDe('fornecedores'),
    // Without the right to bank data the payment fields do not reach the page at all; the write
    // rule below is its counterpart.
    ocultos: quem => (veDadosBancarios(quem) ? [] : DADOS_DE_PAGAMENTO),
    // Someone who cannot see the payment data may supply it for a new supplier, but not replace it
    // on an existing one, where the change would be made blind. Other fields, such as the name,
    // stay editable.
    escreve: (quem, mudanca) =>
      cuidaDeFornecedores(quem) &&
      atorPodeMudar(quem, mudanca) &&
      (veDadosBancarios(quem) || ehCriacao(mudanca) || naoMudou(mudanca, DADOS_DE_PAGAMENTO)),
  },
  despesas_campo: {
    ...leituraDe('despesas_campo'),
    // Quem passa a cuidar de outra empresa ainda espera a resposta ao que gastou na de antes, e pode cancelá-lo.
    suas: ({ uid }) => ['porUid', '==', uid],
    gravaForaDasLinhas: true,
    escreve: gravaDespesaDeCampo,
    assina: deQuemGastou,
    soServidor: ['decididaEm', 'decididaPor', 'decididaPorUid', 'despesaId', 'motivoRecusa', 'reembolsoCancelado'],
    indices: [['situacao', 'reembolsoCancelado'], ['porUid', 'data'], ['funcionarioId']],
  },
  despesas_campo_fotos: {
    ...leituraDe('despesas_campo_fotos'),
    escreve: gravaFotoDeCampo,
    assina: deQuemGastou,
    indices: [['despesaCampoId'], ['funcionarioId']],
  },
}

export const arquivos: RegrasDeArquivos<Ator> = {
  'financeiro/fornecedores': {
    le: cuidaDeFornecedores,
    // Either right is enough, because a file can go with a new supplier or be added to an existing
    // one.
    escreve: quem => cuidaDeFornecedores(quem) && (atorPode(quem, 'inserir') || atorPode(quem, 'editar')),
    especies: ['pdf', 'imagem'],
    maximo: 10 * UM_MEGA,
  },
}

/**
 * The keys are a document name, or a document and one of its fields. A field with an entry of its
 * own follows that entry, as `alertasFinanceiro.reservaDeCaixa` does beside `alertasFinanceiro`.
 * `dp.fechadoAte` refuses everyone, Admin included.
 */
export const config: RegrasDeConfig = {
  // As alçadas dizem quem aprova a despesa de quem: não as muda quem é aprovado por elas.
  'dp.compras': { le: quem => temPapel(quem, ...EQUIPE, 'Suprimentos'), escreve: quem => temPapel(quem, 'Admin') },
  'dp.caixinha': { escreve: quem => temPapel(quem, 'Admin') },
  'dp.fechadoAte': { escreve: () => false },
  'dp.categoriasFinanceiras': { escreve: (quem, mudanca) => lancaDespesas(quem) && mantemOPlano(mudanca) },
  // O telefone que fica no posto também lê o "dp", e o cliente anda ali: quanto se quer ganhar com ele não vai nele.
  'dp.regrasDeCategoria': { le: ehDoFinanceiro, escreve: lancaDespesas },
  'dp.margemAlvoPct': { le: ehDoFinanceiro, escreve: lancaDespesas },
  'dp.saldoDeCaixa': { le: ehDoFinanceiro, escreve: lancaDespesas },
  alertasFinanceiro: { le: ehDoFinanceiro, escreve: lancaDespesas },
  'alertasFinanceiro.reservaDeCaixa': { escreve: ajustaOCaixa },
  remessa: {
    le: ehDoFinanceiro,
    // The right to enter expenses opens the document, and `gravaAsContasQuePagam` then compares
    // the accounts themselves, so that a person limited to one company cannot alter another's.
    escreve: (quem, mudanca, _outro, procurar) => lancaDespesas(quem) && gravaAsContasQuePagam(quem, mudanca, procurar),
  },
}
