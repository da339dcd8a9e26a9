/*
 * Creates, undoes and sends by e-mail a grouped charge, which lets one payment settle several
 * invoices. Creating and undoing run inside a transaction, because the charge, its invoices and
 * the audit trail have to change together. Both write invoices through gravarFatura after
 * recalculating the withholding for the new due date. Sending changes no invoice: it collects the
 * PDFs already uploaded, writes the letter and notes the last dispatch on the charge.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { caminhoDoPdf, enviarEAnotar, pdfEnviado } from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { comPontoFinal } from '@/data/texto/basico'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { cuidaDoFaturamento } from '../../direitos'
import type { Medicao } from '../../medir/tipos'
import { vencimentoPeloAtesto } from '../../medir/vencimentoPeloAtesto'
import { comARetencaoDoVencimento } from '../../servidor/comARetencaoDoVencimento'
import { type FaturaNaMesa, gravarFatura, porNaMesa } from '../../servidor/faturaNaMesa'
import type { Contrato } from '../../tipos'
import { emailDoPagador, montarCobranca, pagadorDaFatura, validarCobrancaAgrupada } from '../agrupada/juntar'
import {
  capaComoFatura,
  motivoParaNaoDesfazer,
  resumoDaCobranca,
  situacaoDaCobranca,
} from '../agrupada/situacaoDaCobranca'
import { doClienteNoContrato } from '../doClienteNoContrato'
import { anexosDaNota, cartaDeCobranca, lerEmissores } from './cartaAoCliente'
import { cobrancaNaMesa, exigirAlcanceDaCobranca } from './cobrancaNaMesa'

/**
 * The payer may differ from the invoice's client, so the contract, if there is one, and the
 * client's record are both consulted.
 */
async function quemPaga({ t, raiz, fatura }: FaturaNaMesa): Promise<string> {
  const contrato = fatura.contratoId ? await t.ler<Contrato>(`${raiz}/contratos/${fatura.contratoId}`) : null
  const cliente = await lerClienteComContatos(t, raiz, fatura.clienteId)
  return pagadorDaFatura(fatura, doClienteNoContrato(contrato, fatura.clienteId), cliente)
}

async function criar(t: Transacao, ator: Ator, faturaIds: string[], vencimento?: string) {
  const raiz = `orgs/${ator.orgId}`
  const mesas = await Promise.all(faturaIds.map(faturaId => porNaMesa(t, ator, faturaId)))
  const faturas = mesas.map(mesa => mesa.fatura)
  const pagadores = await Promise.all(mesas.map(quemPaga))
  // Only the first payer's record is read, while the validation gets the payer of each invoice
  // through pagadorDe.
  const ficha = await lerClienteComContatos(t, raiz, pagadores[0])
  const conferida = validarCobrancaAgrupada({
    faturaIds,
    faturas,
    vencimento,
    hoje: hoje(),
    // indexOf compares by identity, so the validation must pass back the very objects from
    // faturas; a copy would give -1 and no payer.
    pagadorDe: fatura => pagadores[faturas.indexOf(fatura)]!,
    pagadorDaFicha: () => ficha,
  })
  if (conferida.recusa !== null) throw recusa(conferida.recusa)
  // The number is drawn after the validation, so a refused request does not get this far.
  const sequencia = await t.proximoNumero(`${raiz}/faturamento_contadores/cobrancas_agrupadas`)
  const { cobranca, marca } = montarCobranca(novoId(), sequencia, conferida, faturas, hoje())
  // The reach is checked on the assembled charge, and has to come before the charge and its
  // invoices are written.
  exigirAlcanceDaCobranca(ator, cobranca)
  // The id is separated because it becomes the document's path and is not stored among its fields.
  const { id: cobrancaId, ...dados } = { ...cobranca, resumo: resumoDaCobranca(cobranca, mapaPorId(faturas), hoje()) }
  t.criar(`${raiz}/cobrancas_agrupadas/${cobrancaId}`, { ...dados, criadoEm: new Date() })
  anotarNaTrilha(t, ator, {
    acao: 'criacao',
    colecao: 'cobrancas_agrupadas',
    docId: cobrancaId,
    antes: null,
    depois: dados,
  })
  // Cobrar não consulta o mês fechado: o vencimento novo não muda o valor nem a competência de nenhuma.
  for (const mesa of mesas) gravarFatura(mesa, await comARetencaoDoVencimento(mesa, { ...mesa.fatura, ...marca }))
  return { id: cobrancaId, numero: cobranca.numero }
}

async function desfazer(t: Transacao, ator: Ator, cobrancaId: string, motivo: string) {
  const { raiz, cobranca, faturas } = await cobrancaNaMesa(t, ator, cobrancaId)
  // The refusal has to come before the loop, which starts releasing invoices.
  recusarSe(motivoParaNaoDesfazer(cobranca, faturas, motivo))
  // The loop follows the charge's own list because that is where each original due date is kept.
  for (const { faturaId, vencimentoOriginal } of cobranca.faturas) {
    // An invoice that is missing, or that now belongs to another charge, is left alone; releasing
    // it would break a grouping this charge does not own.
    if (faturas.get(faturaId)?.agrupamento?.id !== cobrancaId) continue
    const mesa = await porNaMesa(t, ator, faturaId)
    // The old due date returns only if the charge had imposed its own. An invoice that fell due
    // 130 days ago and was grouped to fall due today goes back to 130 days ago; otherwise the
    // current date stays.
    const solta = {
      ...mesa.fatura,
      agrupamento: undefined,
      ...(cobranca.vencimentoEscolhido && { dataVencimento: vencimentoOriginal || undefined }),
    }
    // O cliente pode ter atestado entretanto: o dia em que ela vencia sozinha era uma estimativa.
    const medicao = solta.medicaoId ? await t.ler<Medicao>(`${raiz}/medicoes/${solta.medicaoId}`) : null
    // Spread last, so a due date that follows from the client's acceptance prevails over the
    // restored one. The withholding comes afterwards because it depends on the final date.
    const comOAtesto = { ...solta, ...vencimentoPeloAtesto(solta, medicao) }
    gravarFatura(mesa, await comARetencaoDoVencimento(mesa, comOAtesto))
  }
  const ato = {
    status: 'desfeita',
    desfeitaEm: agoraEmISO(),
    desfeitaPorNome: ator.nome,
    motivoDesfazer: motivo,
  } as const
  // ato is merged in before summarising, so that the stored summary already reflects the undone
  // status.
  const resumo = resumoDaCobranca({ ...cobranca, ...ato }, faturas, hoje())
  t.atualizar(`${raiz}/cobrancas_agrupadas/${cobrancaId}`, { ...ato, resumo })
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'cobrancas_agrupadas',
    docId: cobrancaId,
    antes: { status: cobranca.status },
    depois: ato,
  })
  return { id: cobrancaId, numero: cobranca.numero }
}

/**
 * The first path is the cover and the rest are the invoices, so a charge with two invoices needs
 * three paths.
 */
async function enviar(contexto: Contexto, cobrancaId: string, [capa, ...dasFaturas]: string[]) {
  const { banco, ator } = contexto
  const { raiz, cobranca, faturas } = await cobrancaNaMesa(banco, ator, cobrancaId)
  const { numero } = cobranca
  if (cobranca.status !== 'ativa') throw recusa('Esta cobrança foi desfeita — mande cada fatura.')
  if (dasFaturas.length !== faturas.size) throw recusa('As faturas da cobrança mudaram — recarregue e mande de novo.')
  const anexos = [await pdfEnviado(contexto, capa!, `Cobranca-${numero}`)]
  // Paths and invoices are paired by position, so the caller must send them in the order of the
  // faturas map. Attachments are added one at a time, which keeps the papers of a nota right after
  // their invoice.
  for (const [i, fatura] of [...faturas.values()].entries())
    anexos.push(
      await pdfEnviado(contexto, dasFaturas[i]!, `Fatura-${fatura.numero || fatura.id}`),
      ...(await anexosDaNota(banco, raiz, fatura.id)),
    )
  const pagador = await lerClienteComContatos(banco, raiz, cobranca.pagadorClienteId)
  // The charge is dressed as an invoice so that the ordinary letter can be reused, with the
  // balance still open today and not the amount at creation.
  const carta = cartaDeCobranca(
    {
      assunto: `Cobrança ${numero}`,
      abertura: `Olá, ${comPontoFinal(pagador?.nome)}\n\nSegue em anexo a cobrança ${numero}, com ${faturas.size} faturas. Um pagamento só quita todas.`,
    },
    capaComoFatura(cobranca, situacaoDaCobranca(cobranca, faturas, hoje()).saldoCentavos, faturas),
    await lerEmissores(banco, raiz),
  )
  // The callback records the dispatch on the charge itself. The recipient goes back to the screen
  // only in masked form.
  const { paraMascarado } = await enviarEAnotar(
    contexto,
    {
      aviso: 'financeiro.fatura-cliente',
      origem: { colecao: 'cobrancas_agrupadas', id: cobrancaId },
      destino: emailDoPagador(pagador ?? {}),
      carta: { ...carta, anexos },
    },
    ultimoEnvio => banco.atualizar(`${raiz}/cobrancas_agrupadas/${cobrancaId}`, { ultimoEnvio }),
  )
  return { id: cobrancaId, numero, paraMascarado }
}

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({
      acao: z.literal('criar'),
      faturaIds: z.array(umId).max(100),
      vencimento: z.string().max(20).optional(),
    }),
    z.object({ acao: z.literal('desfazer'), id: umId, motivo: z.string().trim().max(2_000) }),
    z.object({ acao: z.literal('enviar'), id: umId, caminhos: z.array(caminhoDoPdf).min(1).max(100) }),
  ]),
  // Both conditions apply to all three actions, sending included.
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
  executar(pedido, contexto): Promise<{ id: string; numero: string; paraMascarado?: string }> {
    const { banco, ator } = contexto
    // Sending stays outside the transaction, since an e-mail that has left cannot be rolled back.
    if (pedido.acao === 'enviar') return enviar(contexto, pedido.id, pedido.caminhos)
    return banco.transacao(t =>
      pedido.acao === 'criar'
        ? criar(t, ator, pedido.faturaIds, pedido.vencimento)
        : desfazer(t, ator, pedido.id, pedido.motivo),
    )
  },
})
