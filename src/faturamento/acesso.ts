/*
 * Decides who reads and writes the billing collections, the billing settings and the contract
 * files. A write reaches the collection's escreve with the actor, the state before and after, a
 * lookup for another record and a search. Returning false gives the general refusal, while
 * throwing through recusa or recusarSe tells the person why. The rules check rights first, then
 * the link to a contract or invoice, then the record's own state, so specific messages reach only
 * those entitled to act. Nothing here writes or keeps state between calls.
 */
import type { MudancaDeDocumento, OutroRegistro, Procura, RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type RegrasDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import type { Filtro } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, naoApaga, naoMudou, soCresce, soMudou, umaVezSo } from '@nuvem/comum/mudanca'
import { soArquiva } from '@/data/arquivos/soArquiva'
import { ehMes } from '@/data/calendario/dias'
import {
  type Ator,
  atorPode,
  atorPodeAcompanhar,
  atorPodeMudar,
  doServidor,
  escondeDoCliente,
  leituraDe,
  temPapel,
} from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { registroDoArquivo } from '@/sessao/permissoes/registroDoArquivo'
import { pedeOuDecide } from './aprovar/regraDeGravacao'
import { contratoNoMes, LEMBRADOS_DO_CONTRATO } from './contratos/contratoNoMes'
import {
  contratoAteOEncerramento,
  type EncerramentoDeContrato,
  perdeOUltimoDia,
  SEM_ULTIMO_DIA,
  ultimoDiaDeServico,
} from './contratos/contratoSituacao'
import { cuidaDoFaturamento, ehAdminDoFaturamento } from './direitos'
import { comoLista } from './fatura/leitura'
import { soAnotaNaFatura } from './fatura/regraDeGravacao'
import { LEITORES_DA_COBRANCA_AGRUPADA, LEITORES_DA_FATURA } from './leitores'
import { pedeOutraContagem } from './medir/montarMedicao'
import type { Medicao } from './medir/tipos'
import type { Contrato } from './tipos'

type Escreve = RegraDaColecao<Ator>['escreve']

/**
 * The && stops at the first failure, so the wrapped rule, with its searches and its thrown
 * messages, runs only for someone who handles billing and may make this kind of change.
 */
const doFaturamento =
  (regra: Escreve): Escreve =>
  (quem, mudanca, outro, procurar) =>
    cuidaDoFaturamento(quem) && atorPodeMudar(quem, mudanca) && regra(quem, mudanca, outro, procurar)

/**
 * Asks for 'editar' whatever the write does, unlike atorPodeMudar, which is given the change
 * itself. It serves settings and approvals.
 */
const editaOFaturamento = (quem: Ator) => cuidaDoFaturamento(quem) && atorPode(quem, 'editar')

/**
 * The field by which a record names its owner. The keys double as the collection names passed to
 * outro, so a new kind of owner needs only its entry here.
 */
const DONO = { contratos: 'contratoId', faturas: 'faturaId' } as const

/** O registro é de um contrato, ou de uma fatura, que a pessoa alcança, e repete o cliente dele. */
function pertenceA(de: keyof typeof DONO, quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  // A deletion has no later state to compare, so it passes here; callers have to judge deletions
  // by other conditions.
  if (!mudanca.depois) return true
  const id = mudanca.depois[DONO[de]]
  // An owner that isn't found leaves noMes empty, and the result is false.
  const dados = outro(de, id)
  // A medição é de quem o contrato era no mês dela.
  const noMes = dados && contratoNoMes<Partial<Contrato>>(dados, String(mudanca.depois.competencia ?? ''))
  // The client is compared only on creation, and with the contract as it stood in that month. A
  // contract that went from 'c' to 'novo' on 2026-06-01 accepts 'c' for 2026-05 and refuses it for
  // 2026-06. Reach is judged on the same monthly view, not on the contract as it is today. A
  // record with no competencia is looked up with an empty month.
  return (
    !!noMes &&
    umaVezSo(mudanca, [DONO[de], 'clienteId']) &&
    (!ehCriacao(mudanca) || mudanca.depois.clienteId === noMes.clienteId) &&
    estaAoAlcance(de, quem, { id: String(id), dados: { ...noMes } })
  )
}

/** Diga-o a página ou não, o contrato que se encerra tem o último dia: sem ele, o último mês ficaria por cobrar. */
function encerraAteUmDia({ id, antes, depois }: MudancaDeDocumento, procurar?: Procura): true {
  const [era, fica] = [antes, depois] as [Partial<Contrato> | null, Partial<Contrato> | null]
  // Asked first with no ending records, which costs no search: most questions end here, and only a
  // contract that lacks the day by itself goes on to look for it in contratos_encerramentos.
  if (!fica || !perdeOUltimoDia(era, fica, [])) return true
  // Without a search function the list is empty, so the second check repeats the first answer and
  // the change is refused instead of let through.
  const encerramentos = procurar?.<EncerramentoDeContrato>('contratos_encerramentos', [['contratoId', '==', id]]) ?? []
  // Thrown instead of returned, so the person reads what is missing. The function therefore has
  // true as its only return value.
  if (perdeOUltimoDia(era, fica, encerramentos)) throw recusa(SEM_ULTIMO_DIA)
  return true
}

/** Notificado outra vez, por quem ainda tinha a janela aberta, voltaria a cobrar-se com os postos já fechados. */
function aindaSeNotifica({ id, depois }: MudancaDeDocumento, procurar?: Procura): true {
  const { tipo, contratoId } = (depois ?? {}) as Partial<EncerramentoDeContrato>
  // Other kinds pass, 'revertido' among them: it is how an ending is taken back before another can
  // be announced. A deletion has no tipo and leaves here too.
  if (tipo !== 'notificado') return true
  const doContrato: Filtro = ['contratoId', '==', String(contratoId)]
  const encerramentos = procurar?.<EncerramentoDeContrato & { id: string }>('contratos_encerramentos', [doContrato])
  // The record being written must not count as an earlier ending of its own contract.
  const outros = (encerramentos ?? []).filter(um => um.id !== id)
  // ultimoDiaDeServico gives a day or nothing, and recusarSe throws only when it gets text. With a
  // 'concluido' already stored for 2026-05-31, a new 'notificado' stops here; with no last day,
  // the write goes on.
  recusarSe(ultimoDiaDeServico(outros) && 'Este contrato já se encerrou. Para mudar o dia, volte atrás antes.')
  return true
}

/**
 * Two groups write contracts under different limits. Operacional and RH may touch only the listed
 * fields: changing funcoes passes, changing valorMensalCentavos doesn't. Billing may change the
 * rest, except that it can't delete the contract or shorten aditivos and reajustes. The check on
 * the last day comes at the end because it may search and throw.
 */
function mudaOContrato(quem: Ator, mudanca: MudancaDeDocumento, procurar?: Procura): boolean {
  if (!cuidaDoFaturamento(quem))
    return (
      temPapel(quem, 'Operacional', 'RH') &&
      soMudou(mudanca, ['funcoes', 'material', 'planoOperacional', 'atualizadoEm'])
    )
  // Contrato se encerra: apagado, levaria o histórico e deixaria faturas e postos sem dono.
  return (
    naoApaga(mudanca) &&
    soCresce(mudanca, 'aditivos') &&
    soCresce(mudanca, 'reajustes') &&
    encerraAteUmDia(mudanca, procurar)
  )
}

/**
 * Keeps one measurement per contract and month, by fetching the contract's measurements and
 * comparing the months in memory. The record's own id is skipped, so moving it to another month
 * doesn't clash with itself.
 */
function ehAUnicaDoMes({ id, antes, depois }: MudancaDeDocumento, procurar?: Procura): boolean {
  // An edit that keeps the month needs no search. A creation without competencia also leaves here,
  // since both sides are undefined.
  if (!depois || antes?.competencia === depois.competencia) return true
  const { contratoId, competencia } = depois
  const doContrato = procurar?.('medicoes', [['contratoId', '==', String(contratoId)]]) ?? []
  return !doContrato.some(outra => outra.id !== id && outra.competencia === competencia)
}

/** Sem fatura e sem o atesto do cliente, ninguém conta ainda com os números que se congelaram. */
function reabreAMedicao(mudanca: MudancaDeDocumento): boolean {
  // A deletion leaves every later field undefined, so fica is not 'Aberta' and it never passes for
  // a reopening. The frozen valores and faturaPronta must be gone in the same write that sets
  // 'Aberta', and nothing else may change with them: correcting the shifts is a second write, made
  // once it is open.
  const { status, faturaGeradaId, atesto } = (mudanca.antes ?? {}) as Partial<Medicao>
  const { status: fica, valores, faturaPronta } = (mudanca.depois ?? {}) as Partial<Medicao>
  return (
    status === 'Fechada' &&
    !faturaGeradaId &&
    !atesto?.atestadoEm &&
    fica === 'Aberta' &&
    !valores &&
    !faturaPronta &&
    soMudou(mudanca, ['status', 'valores', 'faturaPronta', 'atualizadoEm'])
  )
}

/**
 * Called only after mudaAMedicao has said no, to pick the message. For a new or open measurement
 * it returns false, recusarSe stays quiet, and the person gets the general refusal, as when an
 * open one is set to 'Faturada'.
 */
function porQueNaoMudaAMedicao({ antes }: MudancaDeDocumento): string | false {
  const { status, faturaGeradaId, atesto } = (antes ?? {}) as Partial<Medicao>
  if (!antes || status === 'Aberta') return false
  return faturaGeradaId || atesto?.atestadoEm
    ? 'Esta medição já foi faturada, ou atestada pelo cliente, e não muda mais.'
    : 'Esta medição já está fechada: reabra-a para a mudar.'
}

/**
 * Becomes paths such as 'atesto.atestadoEm', which lets the client's answer be protected while the
 * rest of atesto stays writable.
 */
const DO_CLIENTE = ['atestadoEm', 'divergencia', 'divergenciaEm', 'recusadoCentavos'].map(campo => `atesto.${campo}`)

/** Fechada, só ganha um link novo ou se reabre; a resposta do cliente e a fatura são do servidor. */
function mudaAMedicao(mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  // A creation counts as open, so the same conditions govern how a measurement may be born and how
  // it may change.
  const aberta = !antes || antes.status === 'Aberta'
  if (!depois) return aberta
  // Has to come before the line that allows 'atesto' on a closed measurement; otherwise a new link
  // could carry a forged answer. A change of token passes, while the same change with atestadoEm
  // is refused.
  if (!naoMudou(mudanca, DO_CLIENTE)) return false
  if (!aberta) return soMudou(mudanca, ['atesto', 'atualizadoEm']) || reabreAMedicao(mudanca)
  // An open measurement can stay open or close, and closing requires valores. No other status can
  // be reached through this rule.
  return depois.status === 'Aberta' || (depois.status === 'Fechada' && !!depois.valores)
}

/** O que se congela ao fechar é o que o cliente paga, ainda que a página que o fecha seja antiga. */
function fechaPelosDiasDoContrato({ antes, depois }: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura) {
  // Only the step into 'Fechada' is checked. A measurement already closed is left alone, so giving
  // it a new link doesn't recount it even if the contract has changed since.
  if (depois?.status !== 'Fechada' || (antes && antes.status !== 'Aberta')) return true
  const { contratoId, competencia, postos, montadaCom } = depois as Partial<Medicao>
  if (!ehMes(competencia)) return true
  // pertenceA runs earlier in the medicoes rule and has already refused a contract that doesn't
  // exist, which is what the cast relies on.
  const contrato = contratoNoMes(outro('contratos', contratoId) as unknown as Contrato, competencia)
  const encerramentos = procurar?.<EncerramentoDeContrato>('contratos_encerramentos', [
    ['contratoId', '==', String(contratoId)],
  ])
  const medida = { competencia, postos: [...comoLista(postos)], montadaCom }
  // Compares what the measurement was built from with the contract cut at its ending. For a
  // contract of 200 cents that starts on 2026-05-12, a montadaCom of 200 cents and 20 days still
  // matches and closes; with none recorded, it has to be counted again.
  return !pedeOutraContagem(medida, contratoAteOEncerramento(contrato, encerramentos ?? []))
}

/** A prevista é um rascunho que o cliente ainda não recebeu. */
const JA_COBRADAS: Filtro = ['status', 'in', ['Emitida', 'Paga']]

/**
 * Most entries start by spreading the reading rules from leituraDe, so a key written after the
 * spread wins over the shared one. Keep that order when adding an entry. Fields under soServidor
 * are kept out of the hands of those who write through escreve.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  contratos: {
    ...leituraDe('contratos'),
    // Doesn't use doFaturamento, which would shut out Operacional and RH before mudaOContrato
    // could allow them their few fields.
    escreve: (quem, mudanca, _, procurar) => atorPodeMudar(quem, mudanca) && mudaOContrato(quem, mudanca, procurar),
    // É a quem se paga a comissão.
    soServidor: ['vendedorId', 'vendedorNome'],
    lembra: LEMBRADOS_DO_CONTRATO,
    indices: [['clienteId'], ['propostaOrigemId']],
  },
  contratos_documentos: {
    ...leituraDe('contratos_documentos'),
    escreve: doFaturamento((quem, mudanca, outro) =>
      ehCriacao(mudanca) ? pertenceA('contratos', quem, mudanca, outro) : soArquiva(mudanca),
    ),
    indices: [['contratoId']],
  },
  contratos_encerramentos: {
    ...leituraDe('contratos_encerramentos'),
    // Quem recolhe os bens precisa do dia; por que o cliente saiu é assunto de quem o fatura.
    ocultos: quem => (leColecaoInteira('contratos_documentos', quem) ? [] : ['motivo']),
    // Endings are only ever added, never edited or deleted through this rule; taking one back is
    // another record. atorPodeAcompanhar lets in someone who may edit but not insert. porUid must
    // be the writer's own, and aindaSeNotifica stays last because it searches and throws.
    escreve: (quem, mudanca, outro, procurar) =>
      cuidaDoFaturamento(quem) &&
      atorPodeAcompanhar(quem, mudanca) &&
      ehCriacao(mudanca) &&
      mudanca.depois?.porUid === quem.uid &&
      pertenceA('contratos', quem, mudanca, outro) &&
      aindaSeNotifica(mudanca, procurar),
    // Takes the name from the signed-in actor, to go with the porUid that the rule has already
    // compared.
    assina: ({ nome }) => ({ porNome: nome }),
    indices: [['contratoId']],
  },
  medicoes: {
    ...leituraDe('medicoes'),
    escreve: doFaturamento((quem, mudanca, outro, procurar) => {
      // The order decides what the person reads: someone without reach to the contract gets the
      // general refusal, and only then come the messages on a closed measurement, a repeated month
      // and a changed contract. The last two need a search, so they wait until the change itself
      // is acceptable.
      if (!pertenceA('contratos', quem, mudanca, outro)) return false
      if (!mudaAMedicao(mudanca)) {
        recusarSe(porQueNaoMudaAMedicao(mudanca))
        return false
      }
      recusarSe(!ehAUnicaDoMes(mudanca, procurar) && 'Este contrato já tem uma medição deste mês: abra a que existe.')
      recusarSe(
        !fechaPelosDiasDoContrato(mudanca, outro, procurar) &&
          'O contrato mudou desde que se contaram os turnos: apure a medição de novo antes de a fechar.',
      )
      return true
    }),
    soServidor: ['faturaGeradaId', 'faturasCanceladas', 'entradasDepois'],
    indices: [
      ['contratoId', 'competencia'],
      ['clienteId', 'competencia'],
      ['competencia'],
      ['status'],
      ['faturaGeradaId'],
    ],
  },
  faturas: {
    ...leituraDe('faturas'),
    // Calls leituraDe again because this key replaces the one just spread. Whoever doesn't read
    // the whole collection gets one more filter, and so sees only 'Emitida' and 'Paga'.
    linhas: quem => [...leituraDe('faturas').linhas(quem), ...(leColecaoInteira('faturas', quem) ? [] : [JA_COBRADAS])],
    ocultos: escondeDoCliente(LEITORES_DA_FATURA),
    escreve: doFaturamento((_, mudanca) => soAnotaNaFatura(mudanca)),
    indices: [
      ['status'],
      ['dataVencimento'],
      ['clienteId'],
      ['postoId'],
      ['contratoId', 'competencia'],
      ['competencia'],
      ['dataEmissao'],
      ['dataNotaFiscal'],
      ['dataPagamento'],
      ['ultimoRecebimentoEm'],
      ['mesesComCredito[]'],
      ['mesesConciliados[]'],
    ],
  },
  faturas_cobranca: {
    ...leituraDe('faturas_cobranca'),
    // A creation must have the invoice's id as its own id: a record stored under f1 with faturaId
    // f2 is refused. Later edits skip that comparison but still go through pertenceA.
    escreve: (quem, mudanca, outro) =>
      cuidaDoFaturamento(quem) &&
      atorPodeAcompanhar(quem, mudanca) &&
      // Uma por fatura, com o id dela: no lugar da de outra, o que se combinasse desta valeria para a errada.
      (!ehCriacao(mudanca) || mudanca.depois?.faturaId === mudanca.id) &&
      pertenceA('faturas', quem, mudanca, outro),
    assina: assinaOsCampos({ por: 'nome' }),
    indices: [['faturaId'], ['promessaPara']],
  },
  portal_financeiro_acessos: doServidor('portal_financeiro_acessos'),
  faturamento_aprovacoes: {
    ...leituraDe('faturamento_aprovacoes'),
    escreve: (quem, mudanca, outro) => editaOFaturamento(quem) && pedeOuDecide(quem, mudanca, outro),
    indices: [['status']],
  },
  faturamento_lotes: {
    ...leituraDe('faturamento_lotes'),
    escreve: doFaturamento((quem, { depois }) => depois?.porUid === quem.uid),
    indices: [['status'], ['inicioEm']],
  },
  cobrancas_agrupadas: {
    ...leituraDe('cobrancas_agrupadas'),
    ocultos: escondeDoCliente(LEITORES_DA_COBRANCA_AGRUPADA),
    // No actor writes here, whatever their role; reading follows the shared rules, minus the
    // fields hidden from the client.
    escreve: () => false,
    indices: [['status'], ['pagadorClienteId']],
  },
  notas_fiscais: doServidor(
    'notas_fiscais',
    ['faturaId'],
    ['criadaEm'],
    ['dhEmi'],
    ['autorizadaEm'],
    ['situacao'],
    ['competencia'],
  ),
}

const daEquipe = (quem: Ator) => temPapel(quem, ...EQUIPE)

/**
 * A dotted key narrows one part of a document that its parent key opens. Financeiro may change
 * auditoria in faturamento but not alcada, and fechamento is closed to all, so even an Admin can't
 * delete the document while it holds one.
 */
export const config: RegrasDeConfig = {
  faturamento: { le: cuidaDoFaturamento, escreve: editaOFaturamento },
  'faturamento.fechamento': { escreve: () => false },
  // Quem está sob a alçada não a muda.
  'faturamento.alcada': { escreve: ehAdminDoFaturamento },
  'dp.cobrancaAutomatica': { le: daEquipe, escreve: editaOFaturamento },
  servicos_fiscais: { le: daEquipe, escreve: editaOFaturamento },
  'servicos_fiscais.alteracoes': {
    // Past changes can be added to but not removed or rewritten, even by those who may edit the
    // rest of servicos_fiscais.
    escreve: (quem, mudanca) => editaOFaturamento(quem) && soCresce(mudanca, 'alteracoes'),
  },
  'servicos_fiscais.confirmacoes': { escreve: ehAdminDoFaturamento },
  indices: { le: daEquipe, escreve: () => false },
}

/**
 * Reading and writing both need only the billing role; exige adds the tie between the file and a
 * record in contratos. The limit is ten times UM_MEGA for each file.
 */
export const arquivos: RegrasDeArquivos<Ator> = {
  contratos: {
    le: cuidaDoFaturamento,
    escreve: cuidaDoFaturamento,
    exige: registroDoArquivo({ colecao: 'contratos', parte: 3 }),
    citadosEm: ['contratos_documentos'],
    maximo: 10 * UM_MEGA,
    protegida: true,
  },
}
