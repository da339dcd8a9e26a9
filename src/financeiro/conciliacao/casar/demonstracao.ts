/*
 * Generates the demonstration data for bank reconciliation by running the real import steps over
 * invented statements. Movements drawn from the other parts' records become OFX text, which is
 * parsed, planned into a session and batches, and then settled line by line wherever a movement
 * has a known origin. All statements share one scene, whose accounts, remittances and records are
 * changed in place while the documents to be written pile up in a list. Order therefore matters: a
 * later statement builds on what the earlier ones left in memory.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, type Periodo, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { aindaVaiSer } from '@/data/demonstracao/horaPassada'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { brutoNaRemessa, pixDaRemessa } from '@/eventos/remessas/estadoDasDiarias'
import type { RemessaDeEvento } from '@/eventos/tiposDaNoite'
import { mesesAtras, QUEM_FATURA } from '@/faturamento/demonstracao/historia'
import { CONTA_DA_FOLHA, contaDeExemplo } from '../../contas/demonstracao'
import type { ContaFinanceira } from '../../contas/tipos'
import { transferenciaDaLinha } from '../../contas/transferenciaDaLinha'
import { confirmarBaixa } from './confirmarBaixa'
import { type Movimento, movimentosDesde, type Origem } from './demonstracao/movimentos'
import { ofxDeExemplo } from './demonstracao/ofx'
import { chaveDoArquivo, lerOfx } from './lerOfx'
import { chaveDeProva, linhaFeita } from './linha'
import { etiquetasDoArquivo, remessaDoPix } from './pixDasRemessas'
import { planejarImportacao } from './planejarImportacao'
import { loteParaGravar, recalcularSessao } from './sessao'
import type { Ato, LinhaDoExtrato, OQueSeFez, Titulo } from './tipos'
import { colecaoDoTitulo, descricaoDoTitulo, ehDosEventos } from './titulo'

/**
 * Only documentos is the output; accounts and remittances are working copies that gather marks
 * from line to line, and each document is cut from their current state.
 */
interface Cena {
  contas: Map<string, ContaFinanceira>
  movimentos: Movimento[]
  porConciliar: Movimento | undefined
  remessas: Map<string, RemessaDeEvento>
  documentos: DocumentoDeExemplo[]
}

/** Grava-se onde o dinheiro nasceu: na fatura da casa, ou em cada Pix da remessa. */
function conciliadoNosEventos({ remessas }: Cena, { lado, registro }: Titulo): DocumentoDeExemplo {
  const { id, conciliacao, mesesConciliados } = registro
  if (lado === 'fatura')
    return documento('eventos_faturas', { id, conciliacao, mesesConciliados, recebimentos: registro.recebimentos })
  const { remessaId, etiqueta } = remessaDoPix(id)
  const remessa = remessas.get(remessaId)!
  // The previous state kept in "antes" stays out of the stamp that is copied to each Pix.
  const { antes: _, ...carimbo } = conciliacao!
  const parteDe = (um: string) =>
    somaDe(pixDaRemessa(remessa).get(um)!, diaria => brutoNaRemessa(remessa, { id: diaria }))
  // A title without a label is the whole file, so each of its Pix gets the stamp, with its own
  // gross sum as its share. Spreading the current noExtrato keeps the Pix stamped by earlier
  // lines; without that, each document would carry only the last one.
  for (const um of etiqueta ? [etiqueta] : etiquetasDoArquivo(remessa))
    remessa.noExtrato = {
      ...remessa.noExtrato,
      [um]: { ...carimbo, rateio: { ...carimbo.rateio!, parteCentavos: parteDe(um) } },
    }
  return documento('eventos_remessas', { id: remessaId, noExtrato: remessa.noExtrato, mesesConciliados })
}

function resolver(cena: Cena, contaId: string, origem: Origem, transacao: LinhaDoExtrato, ato: Ato): OQueSeFez {
  const { contas, documentos } = cena
  if (origem.lado !== 'transferencia') {
    const { patch, recusa } = confirmarBaixa({ titulo: origem, transacao, contaId })
    // A refusal stops the whole generation, rather than leaving a line marked as done with nothing
    // settled behind it.
    if (!patch) throw new Error(recusa!)
    const [{ registro }, colecao] = [origem, colecaoDoTitulo(origem)]
    // The record must be updated before the document is built: conciliadoNosEventos reads
    // conciliacao from the record, not from the patch.
    const { id } = Object.assign(registro, patch)
    documentos.push(ehDosEventos(registro) ? conciliadoNosEventos(cena, origem) : documento(colecao, { ...patch, id }))
    return { acao: 'par', titulos: [{ colecao, id, descricao: descricaoDoTitulo(origem) }] }
  }
  const [{ registro }, conta] = [origem, contas.get(contaId)!]
  // Money leaving this account makes it the "de" end, so the other account is the one in
  // paraContaId; a credit is the reverse.
  const [id, ponta] = [registro.id, transacao.valorCentavos < 0 ? 'de' : 'para'] as const
  const outraConta = contas.get(ponta === 'de' ? registro.paraContaId : registro.deContaId)!
  const { escritas, motivo } = transferenciaDaLinha({
    contaId,
    contaApelido: conta.apelido,
    contaEmpresaId: conta.empresaId,
    transacao,
    outraConta,
    ligarEm: { id, ponta },
    registroLigado: registro,
    confirmouEntreEmpresas: true,
    ator: QUEM_FATURA,
    em: ato.em,
    // The transfer already exists, so its own id is handed back instead of a new one.
    novoId: () => id,
  })
  // The lists grow on the shared account because the document below carries them whole: a second
  // transfer in the same account must still include the first one's fitid.
  conta.fitidsIgnorados = [...(conta.fitidsIgnorados ?? []), transacao.fitid]
  conta.ignoradosComProva = [...(conta.ignoradosComProva ?? []), chaveDeProva(transacao)]
  const { fitidsIgnorados, ignoradosComProva } = conta
  documentos.push(
    documento('transferencias', { ...escritas[0]!.patch, id }),
    documento('contas_financeiras', { id: contaId, fitidsIgnorados, ignoradosComProva }),
  )
  const transferencia = { id, criada: false, ponta, outraContaId: outraConta.id, outraContaApelido: outraConta.apelido }
  return { acao: 'transferencia', titulos: [], motivo, transferencia }
}

/** Às nove da manhã; o que vai até ontem, assim que o dia começou, se as nove ainda não chegaram. */
const importadoEm = (dia: Dia): string =>
  aindaVaiSer(`${dia}T12:00:00.000Z`) ? `${dia}T03:00:00.000Z` : `${dia}T12:00:00.000Z`

/** Guarda o extrato do período, importado no dia seguinte, e resolve as linhas que os livros conhecem. */
function conciliar(cena: Cena, contaId: string, nome: string, { de, ate }: Periodo): void {
  const conta = cena.contas.get(contaId)!
  const id = `${contaId}-${nome}`
  // No upper limit yet: the movements after the period are needed to work out its closing balance.
  const movimentos = cena.movimentos.filter(um => um.contaId === contaId && um.data >= de)
  const transacoes = movimentos.filter(({ data }) => data <= ate)
  if (!transacoes.length) return
  // The account's balance already includes what came after the period, so that is taken back out.
  // With 1.000,00 now and later movements of +200,00 and -50,00, depois is 150,00 and the
  // statement closes at 850,00.
  const depois = movimentos.reduce((soma, um) => soma + (um.data > ate ? um.valorCentavos : 0), 0)
  const saldoCentavos = conta.saldo!.valorCentavos - depois
  const linhas = ofxDeExemplo({ transacoes, de, ate, saldoCentavos, banco: conta.banco, conta: conta.conta })
  const ato = { porNome: QUEM_FATURA.nome, porUid: QUEM_FATURA.uid, em: importadoEm(somarDias(ate, 1)) }
  const daConta = {
    contaId,
    empresaId: conta.empresaId!,
    contaApelido: conta.apelido,
    bancoNome: nomeDoBanco(conta.banco!),
    agencia: conta.agencia!,
    contaNumero: conta.conta!,
  }
  const texto = linhas.join('\n')
  const arquivo = { hash: '', nomeArquivo: `extrato-${conta.conta}-${ate}.ofx`, tamanhoBytes: texto.length }
  // Each statement is planned as a session of its own, with none open before it and no lines
  // already done.
  const plano = planejarImportacao({
    conta: daConta,
    extrato: lerOfx(texto),
    aberta: null,
    jaFeitas: new Map(),
    novoId: id,
    ato,
    arquivo: { hash: chaveDoArquivo(arquivo), nome: arquivo.nomeArquivo, extratoId: id },
  })
  // The parsed lines no longer know where they came from; the fitid is the way back to the
  // movement, so it must survive the OFX text and be unique within the statement.
  const porFitid = new Map(transacoes.map(um => [um.fitid, um]))
  const trabalhar = (linha: LinhaDoExtrato) => {
    const movimento = porFitid.get(linha.fitid)!
    // Compared by identity, so porConciliar has to be the very object held in movimentos, not a
    // copy.
    if (!movimento.origem || movimento === cena.porConciliar) return linha
    return linhaFeita(linha, { ...resolver(cena, contaId, movimento.origem, linha, ato), ...ato })
  }
  const lotes = plano.lotes.map(lote => ({ ...lote, linhas: lote.linhas.map(trabalhar) }))
  // The header is recalculated after the lines are worked, since its pending count decides below
  // whether the account keeps this session open.
  const { cabecalho } = recalcularSessao(plano.cabecalho!, lotes, ato)
  cena.documentos.push(
    {
      ...documento('extratos_importados', {
        id,
        ...daConta,
        ...arquivo,
        de,
        ate,
        transacoes: transacoes.length,
        importadoPor: ato.porNome,
        importadoPorUid: ato.porUid,
        importadoPorEmail: null,
        importadoEm: ato.em,
      }),
      arquivo: { caminho: `extratos/${contaId}/${nome}.ofx`, linhas, soTexto: true },
    },
    documento('extratos_atividades', {
      id,
      ...daConta,
      extratoId: id,
      nomeArquivo: arquivo.nomeArquivo,
      acao: 'importou',
      quando: ato.em,
      porNome: ato.porNome,
      porUid: ato.porUid,
      detalhe: `${transacoes.length} lançamento(s), de ${diaBr(de)} a ${diaBr(ate)}`,
    }),
    documento('conciliacoes', cabecalho),
    ...lotes.map(lote => documento('conciliacoes_lotes', { id: lote.id, ...loteParaGravar(lote, cabecalho) })),
    documento('contas_financeiras', {
      id: contaId,
      conciliadoAte: ate,
      conciliadoPor: ato.porNome,
      conciliadoEm: ato.em,
      ofxAcctId: conta.conta,
      ofxBankId: conta.banco,
      conciliacaoAbertaId: cabecalho.pendentes ? id : null,
    }),
  )
}

/** No começo do mês, o último extrato ainda traz o anterior: em poucos dias a conta pode não ter mexido. */
const DIAS_NUM_EXTRATO = 10

/** Dois meses inteiros, e o que vai até ontem. */
function extratosSeguidos(hoje: Dia): [nome: string, Periodo][] {
  // Stepping back ten days picks the month the recent statement starts in. On 5 June that lands on
  // 26 May, so it runs from 1 May to 4 June, after the whole of April and of March; on 20 June it
  // starts on 1 June.
  const recente = somarDias(hoje, -DIAS_NUM_EXTRATO)
  const inteiro = (atras: number) => {
    const mes = mesesAtras(recente, atras)
    return { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) }
  }
  return [
    ['mais-antigo', inteiro(2)],
    ['anterior', inteiro(1)],
    ['recente', { de: inteiro(0).de, ate: somarDias(hoje, -1) }],
  ]
}

/** As três contas em dia, com os saldos fechando com o que se pagou e recebeu; de uma, faltam três linhas. */
export const parte: ParteDaDemonstracao = {
  depoisDe: [
    'financeiro/pagar',
    'financeiro/aprovar',
    'financeiro/comprar',
    'financeiro/reembolsar',
    'eventos/faturas',
    'eventos/remessas',
  ],
  gerar(hoje, acervo) {
    const dia = (n: number) => somarDias(hoje, n)
    const seguidos = extratosSeguidos(hoje)
    const comLinhasPorFazer = contaDeExemplo(SERVICOS)
    // With no origin, these two stay pending in the session, beside the invoice receipt held back
    // in porConciliar.
    const soNoBanco = [
      {
        fitid: 'tarifa-1',
        contaId: comLinhasPorFazer,
        data: dia(-4),
        valorCentavos: -89_90,
        memo: 'TARIFA PACOTE DE SERVICOS',
      },
      {
        fitid: 'rendimento-1',
        contaId: comLinhasPorFazer,
        data: dia(-2),
        valorCentavos: 3_17,
        memo: 'REND PAGO APLIC AUT',
      },
    ]
    // Future movements must go, or they would be subtracted from a balance when the closing
    // amounts are worked out.
    const movimentos = movimentosDesde(seguidos[0]![1].de, acervo).filter(({ data }) => data <= hoje)
    const cena: Cena = {
      contas: mapaPorId(acervo<ContaFinanceira>('contas_financeiras')),
      movimentos: [...movimentos, ...soNoBanco],
      porConciliar: movimentos.findLast(
        ({ contaId, data, origem }) =>
          contaId === comLinhasPorFazer && data < hoje && origem?.lado === 'fatura' && !ehDosEventos(origem.registro),
      ),
      remessas: mapaPorId(acervo<RemessaDeEvento>('eventos_remessas')),
      documentos: [],
    }
    // Oldest first, so that the last account document pushed has the latest conciliadoAte.
    for (const contaId of [contaDeExemplo(VIGILANCIA), comLinhasPorFazer])
      for (const [nome, periodo] of seguidos) conciliar(cena, contaId, nome, periodo)
    conciliar(cena, CONTA_DA_FOLHA, 'da-folha', { de: dia(-40), ate: dia(-1) })
    return cena.documentos
  },
}
