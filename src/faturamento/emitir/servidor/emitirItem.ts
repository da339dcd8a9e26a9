/*
 * Issues one item inside the transaction of the desk it receives. emitirItem prepares the invoice,
 * answers at once if it already exists, checks rights and the period lock, and lets liberar settle
 * whether triage holds it. Past that point it fixes the due date, takes the number, derives the
 * status from the balance and writes; marcarMedicao then updates the measurement and cancels the
 * forecast it replaced. Refusals and holds have to stay ahead of numerarFatura, because taking a
 * number is a write.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { semIndefinidos } from '@/data/gravacao/dados'
import { criarComData } from '@/data/servidor/mesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { idDoPedidoDoFaturamento, precisaDeAprovacao } from '../../aprovar/alcadaDoFaturamento'
import type { PedidoDeAprovacaoDoFaturamento } from '../../aprovar/tipos'
import { brutoDaFatura, creditoDaFatura } from '../../fatura/dinheiroDaFatura'
import { statusPeloSaldo } from '../../fatura/situacaoDaFatura'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { oQueAMedicaoDescontou } from '../../medir/linhasDaMedicao'
import { marcarFaturada } from '../../medir/servidor/marcarFaturada'
import { comOVencimentoDeHoje } from '../../servidor/comOVencimentoDeHoje'
import { comOsCreditosEmMesAberto, exigirAcao, gravarFatura } from '../../servidor/faturaNaMesa'
import { numerarFatura } from '../../servidor/numerarFatura'
import type { Fatura, LiberacaoDaTriagem } from '../../tipos'
import { emFrase, semRepetir } from '../conferirASaida'
import { chaveDeIdempotenciaDoPedido } from '../idempotencia'
import { registroDeLiberacao, validarJustificativaDaTriagem } from '../liberacao'
import { chaveDoItemDeEmissao, semFatura } from '../resultadoDaEmissao'
import type { PedidoDeEmissao, ResultadoDaEmissao } from '../tipos'
import type { MesaDaEmissao } from './mesa'
import { type EmissaoPreparada, prepararEmissao } from './prepararEmissao'

const RETIDA = {
  'em-triagem': 'EM TRIAGEM: confira e libere com a justificativa',
  'precisa-aprovacao': 'EM TRIAGEM: a liberação, por este valor, precisa da aprovação de outra pessoa',
}

/** A aprovação vale para o valor que quem aprovou leu e, numa avulsa, para uma fatura só. */
async function liberar(
  { t, ator, raiz, travas }: MesaDaEmissao,
  item: PedidoDeEmissao,
  chave: string,
  { fatura, auditoria: { achados } }: EmissaoPreparada,
): Promise<LiberacaoDaTriagem | keyof typeof RETIDA> {
  const valorCentavos = brutoDaFatura(fatura)
  const em = agoraEmISO()
  const pedido = await t.ler<PedidoDeAprovacaoDoFaturamento>(
    `${raiz}/faturamento_aprovacoes/${idDoPedidoDoFaturamento('liberar-triagem', chave)}`,
  )
  // The gross must match to the centavo: approved at 800,00, an invoice now worth 900,00 falls
  // through to the rules below. An avulsa must also carry the key derived from this very request,
  // so another of equal content cannot reuse the approval.
  if (
    pedido?.status === 'aprovado' &&
    pedido.valorCentavos === valorCentavos &&
    (item.tipo !== 'avulsa' || item.idempotencia === chaveDeIdempotenciaDoPedido(pedido))
  ) {
    // The release is credited to whoever asked, with that person's reason; who approved goes in a
    // field apart.
    const { motivo: justificativa, porNome: por, porUid, decididoPorNome } = pedido
    return registroDeLiberacao({ achados, justificativa, por, porUid, em, aprovadaPor: decididoPorNome ?? '' })
  }
  // Tested before the justification, because above the limit no text from the actor is enough.
  if (precisaDeAprovacao('liberar-triagem', { valorCentavos }, travas.cfgFat?.alcada).precisa)
    return 'precisa-aprovacao'
  const { justificativa = '' } = item
  // The validator returns something when it objects to the text, and nothing when the text will
  // do.
  if (validarJustificativaDaTriagem(justificativa)) return 'em-triagem'
  return registroDeLiberacao({ achados, justificativa, por: ator.nome, porUid: ator.uid, em })
}

/** O prazo contado da emissão, ou do atesto, só agora tem de onde partir. */
function marcarMedicao(mesa: MesaDaEmissao, { medicao, substituida }: EmissaoPreparada, fatura: Fatura): void {
  const { ator } = mesa
  if (!medicao) return
  // The number, id and audit belong to this one invoice. The rest is kept on the measurement, so
  // that opening it later shows what was charged.
  const { id, numero, auditoria, ...corpo } = fatura
  const faturaPronta = semIndefinidos(corpo)
  marcarFaturada(mesa, medicao, id, { faturaPronta })
  if (!substituida) return
  const cancelamento = { em: agoraEmISO(), por: ator.nome, motivo: `Substituída pela fatura nº ${numero}, da medição.` }
  // The replaced forecast takes the place of the desk's invoice, so the patch falls on it and not
  // on the one just issued.
  gravarFatura(
    { ...mesa, fatura: substituida },
    {
      status: 'Cancelada',
      cancelamento,
      canceladaEm: cancelamento.em,
      // De pé nas duas, o mesmo abatimento contaria duas vezes nos registros do mês.
      notasCredito: substituida.notasCredito?.map(nota =>
        nota.cancelada
          ? nota
          : {
              ...nota,
              cancelada: { em: mesa.hoje, por: ator.nome, motivo: `Passou para a fatura nº ${numero}, da medição.` },
            },
      ),
    },
  )
}

function textoDaEmitida({ medicao, substituida }: EmissaoPreparada, fatura: Fatura): string {
  const valor = formatarCentavos(brutoDaFatura(fatura))
  if (!medicao) return `Fatura nº ${fatura.numero} emitida (${valor}).`
  const { retencoes } = fatura
  // A missing withholding and a total of zero both take the plain sentence.
  const gerada = retencoes?.totalRetidoCentavos
    ? `Fatura de ${valor} · ${formatarCentavos(retencoes.liquidoCentavos)} a receber depois das retenções (${formatarCentavos(retencoes.creditoInssCentavos)} viram crédito).`
    : `Fatura gerada por ${valor} — o valor medido.`
  if (!substituida) return gerada
  const credito = creditoDaFatura(fatura)
  const foi = `${gerada} A fatura prevista do mês pelo valor cheio foi cancelada (substituída)`
  if (!credito) return `${foi}.`
  const passou = `${foi}, e os ${formatarCentavos(credito)} de notas de crédito dela passaram para esta.`
  return [passou, oQueAMedicaoDescontou(medicao)].filter(Boolean).join(' ')
}

/** Quem não sai não grava nada, nem gasta número. */
export async function emitirItem(mesa: MesaDaEmissao, item: PedidoDeEmissao): Promise<ResultadoDaEmissao> {
  if (item.dataVencimento && item.dataVencimento < mesa.hoje) throw recusa('O vencimento escolhido já passou.')
  const preparo = await prepararEmissao(mesa, item)
  const { id: faturaId, numero, competencia } = 'jaEstava' in preparo ? preparo.jaEstava : preparo.fatura
  // A measurement item does not say its month, so the key takes it from the invoice, as in
  // medicao:m:2025-03.
  const chave = item.tipo === 'medicao' ? `medicao:${item.medicaoId}:${competencia}` : chaveDoItemDeEmissao(item)
  // Ahead of the rights and lock checks: repeating a request writes nothing, so it gets the same
  // answer even after the month has closed.
  if ('jaEstava' in preparo) {
    const texto = `Já estava emitida${numero ? ` (fatura nº ${numero})` : ''} — nada foi repetido.`
    return { chave, estado: 'ja-estava', texto, faturaId, numero: numero || null, achados: [] }
  }
  const { antes, auditoria } = preparo
  // Turning a forecast into an invoice updates a document; without one, a new document is born and
  // the right to insert is needed.
  if (!antes) exigirAcao(mesa.ator, 'inserir')
  recusarSe(podeMexerNoFaturamento({ ...mesa.travas, acao: 'emitir', fatura: preparo.fatura }).motivo)

  const { saida } = preparo
  const porLer = saida.filter(({ como }) => como !== 'anotada')
  // Warnings noted as anotada are left out, and one found by both checks is shown once.
  const achados = semRepetir([...auditoria.achados, ...porLer])
  // Undefined means triage did not hold it, a string says why it stays held, and an object is the
  // release to be stored.
  const liberacao = auditoria.emTriagem ? await liberar(mesa, item, chave, preparo) : undefined
  if (typeof liberacao === 'string') {
    const texto = `${RETIDA[liberacao]} (${achados.map(um => um.texto).join('; ')}).`
    return { ...semFatura(chave, liberacao, texto), achados }
  }
  // Later fields win over the prepared ones, so the number and the audit set here replace whatever
  // the forecast had.
  const emitida: Fatura = {
    ...comOVencimentoDeHoje(preparo.fatura, mesa.hoje, {
      calendarioUtil: mesa.contexto.calendarioUtil,
      atesto: preparo.medicao?.atesto?.atestadoEm,
    }),
    ...(await numerarFatura(mesa.t, mesa.raiz, preparo.fatura.empresaId)),
    auditoria: liberacao && { emTriagem: false, achados: liberacao.achados, liberacao },
    // Com a marca, desfazer uma baixa a devolveria a prevista, e ela ganharia outro número.
    quitadaComoPrevista: undefined,
  }
  // A da medição pode nascer com tudo abatido.
  const fatura = { ...comOsCreditosEmMesAberto(emitida, mesa.travas), status: statusPeloSaldo(emitida) }
  const { id, ...campos } = fatura
  // Writes over the forecast when there was one, keeping its id and therefore the links to it.
  if (antes) gravarFatura({ ...mesa, fatura: antes }, campos)
  else criarComData(mesa, 'faturas', fatura)
  marcarMedicao(mesa, preparo, fatura)
  const texto = [textoDaEmitida(preparo, fatura), ...porLer.map(um => emFrase(um.texto))].join(' ')
  return { chave, estado: antes ? 'emitida' : 'criada', texto, faturaId, numero: fatura.numero!, achados: [] }
}
