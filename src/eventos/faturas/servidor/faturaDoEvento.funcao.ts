/*
 * Runs the six actions on event invoices: issue, receive, undo a receipt, send, cancel and delete.
 * Each request is validated by its own shape, then checked against the person's rights, and then
 * handled by one branch that answers with the sentence to show. Apart from issuing, every branch
 * first loads the invoice through faturaDaPessoa. Amounts the page was showing travel with the
 * request and are compared with the stored ones, so that a decision made on an old screen is
 * refused instead of written. Changes to the invoice, the cash account and the trail share one
 * transaction.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { abrirMesa, gravarComData } from '@/data/servidor/mesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { motivoBasta } from '@/faturamento/aprovar/alcadaDoFaturamento'
import { fechamentoQueVale } from '@/faturamento/fechamento/travaFaturamento'
import { validarDiaDoRecebimento } from '@/faturamento/receber/registrarRecebimento'
import { lerTravas } from '@/faturamento/servidor/faturaNaMesa'
import { veredictoDaBaixa } from '@/financeiro/entreEmpresas/veredictoDaBaixa'
import { baixarNoCaixa, estornarNoCaixa } from '@/financeiro/servidor/caixaNaMesa'
import { lerContaDaBaixa } from '@/financeiro/servidor/contaDaBaixa'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { avisoDoMesFechado } from '../../livros/noitesPorAcertar'
import { lerNoite } from '../../noite/servidor/noiteNaMesa'
import { presoAoExtrato } from '../../presoAoExtrato'
import type { FaturaDeEvento } from '../../tiposDaNoite'
import {
  abatidoDaFatura,
  desfazerBaixa,
  fraseDaEmissao,
  jaPagoNoDesconto,
  jaPagoPorCanceladas,
  recebeDasCasas,
  receberDaFatura,
  saldoDaFaturaDeEvento,
} from '../fatura'
import { emissoraDaFatura } from '../faturaDeEventoComoFatura'
import { porQueSaiSemPix } from '../pixDaFatura'
import {
  caminhoDaFatura,
  comRecebimento,
  emitirFatura,
  faturaDaPessoa,
  faturasDasNoites,
  marcarNoite,
} from './faturaNaMesa'
import { mandarFatura } from './mandarFatura'

/**
 * Whole cents, never negative, up to 1,000,000,000.00. Signs are not accepted here: discount and
 * surcharge come as separate fields.
 */
const centavos = z.int().min(0).max(100_000_000_000)
/**
 * Chosen by the caller and repeated when the same request is retried. When issuing, it also
 * becomes the id of the invoice.
 */
const chave = z.string().regex(/^[\w-]{8,64}$/)

/**
 * The value of acao picks the shape, so the switch further down knows which fields exist in each
 * branch.
 */
const acao = z.discriminatedUnion('acao', [
  z.object({
    acao: z.literal('emitir'),
    chave,
    clienteId: umId,
    empresaId: z.string().max(128),
    eventoIds: z.array(umId).min(1).max(300),
    descontoCentavos: centavos,
    acrescimoCentavos: centavos,
    diasDeVencimento: z.int().min(0).max(365),
    observacao: z.string().max(2000),
    totalVistoCentavos: z.int(),
    /** O que a página mostrava como já pago por faturas canceladas destas noites. */
    jaPagoVistoCentavos: centavos.optional(),
  }),
  z.object({
    acao: z.literal('receber'),
    chave,
    faturaId: umId,
    valorCentavos: z.int(),
    descontoCentavos: centavos.optional(),
    em: z.iso.date().optional(),
    contaBancariaId: umId.optional(),
    /** A conta é de outra empresa do grupo, e quem recebe sabe que ela fica a dever à que cobrou. */
    entreEmpresas: z.boolean().optional(),
    /** Quando se combinou que vem o resto. */
    restoVenceEm: z.iso.date().optional(),
    /** O que a página mostrava como já abatido dela. */
    recebidoVistoCentavos: centavos,
  }),
  z.object({
    acao: z.literal('desfazer-baixa'),
    faturaId: umId,
    motivo: z.string().trim().max(2_000),
    recebidoVistoCentavos: centavos,
  }),
  z.object({ acao: z.literal('mandar'), chave, faturaId: umId }),
  z.object({ acao: z.literal('cancelar'), faturaId: umId, recebidoVistoCentavos: centavos.optional() }),
  z.object({ acao: z.literal('excluir'), faturaId: umId }),
])

/** As noites que ainda estão nesta fatura voltam à fila; a que já foi para outra fica onde está. */
const daFatura = ({ numero }: FaturaDeEvento, evento: { faturamentoAuto?: { gerada: boolean; numero?: string } }) =>
  evento.faturamentoAuto?.gerada === true && evento.faturamentoAuto.numero === numero

/** Duas pessoas a cobrar cada uma sua noite da mesma fatura cancelada dariam ambas o mesmo desconto. */
async function conferirJaPago(
  t: Transacao,
  ator: Ator,
  { eventoIds, clienteId, jaPagoVistoCentavos }: Extract<z.output<typeof acao>, { acao: 'emitir' }>,
): Promise<void> {
  // A page that did not send the figure skips this check altogether.
  if (jaPagoVistoCentavos === undefined) return
  const todas = await faturasDasNoites(t, ator.orgId, eventoIds)
  // Only invoices within the person's reach are counted, so the figure is compared with what that
  // person could have seen.
  const aVista = todas.filter(({ id, ...dados }) => estaAoAlcance('eventos_faturas', ator, { id, dados }))
  const jaPago = jaPagoPorCanceladas(aVista, eventoIds, clienteId)
  // No earlier payment counts as zero. If the page showed 5000 and another invoice has since used
  // that credit, 0 differs from 5000 and the issue is refused.
  recusarSe(
    (jaPago?.centavos ?? 0) !== jaPagoVistoCentavos &&
      `O que a casa já pagou por estas noites mudou: ${jaPago?.frase ?? 'não há mais nada a descontar.'} Confira o desconto.`,
  )
}

/** O que se faz com as faturas das noites; a resposta é a frase a dizer. */
export default funcao({
  entrada: acao,
  quem: veValores,
  async executar(pedido, contexto): Promise<string> {
    const { banco, ator } = contexto
    // Deleting asks for a right of its own; the other five actions share the right to edit.
    if (!atorPode(ator, pedido.acao === 'excluir' ? 'excluir' : 'editar'))
      throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto.')
    switch (pedido.acao) {
      case 'emitir':
        return contexto.umaVez(pedido.chave, async t => {
          await conferirJaPago(t, ator, pedido)
          // The total and the issuing company are known only from the invoice this returns, which
          // is why the two checks on them come after it. Each one throws, so the callback never
          // reaches its answer when they fail.
          const fatura = await emitirFatura(t, { ambiente: ator.orgId, ator }, { ...pedido, id: pedido.chave })
          // Só aqui: a que sai da assinatura da casa é da empresa dos ajustes, seja quem for que a registre.
          await conferirLimites(contexto, { empresa: String(fatura.emissor.id) })
          if (fatura.totalCentavos !== pedido.totalVistoCentavos)
            throw recusa(
              `Os eventos mudaram: agora a fatura sairia com ${formatarCentavos(fatura.totalCentavos)}. Confira de novo.`,
            )
          return fraseDaEmissao(fatura)
        })
      case 'receber':
        return contexto.umaVez(pedido.chave, async t => {
          const fatura = await faturaDaPessoa(t, contexto, pedido.faturaId)
          // Duas pessoas com o mesmo extrato na mão, ou uma que perdeu a resposta, lançariam o depósito duas vezes.
          recusarSe(
            abatidoDaFatura(fatura) !== pedido.recebidoVistoCentavos &&
              `A fatura ${fatura.numero} acabou de receber outra baixa. Confira o que falta antes de lançar esta.`,
          )
          // Without a date the receipt is dated today; without an account it goes on with null.
          const { em = hoje(), valorCentavos, descontoCentavos, contaBancariaId = null } = pedido
          recusarSe(validarDiaDoRecebimento(em, hoje()))
          const daBaixa = await lerContaDaBaixa(t, ator, pedido)
          recusarSe(
            !!daBaixa.conta &&
              !recebeDasCasas(daBaixa.conta) &&
              'Um cartão não recebe pelas faturas dos eventos: escolha outra conta.',
          )
          const titulo = { empresaId: emissoraDaFatura(fatura) }
          // Weighs the account's company against the one that issued the invoice. It may refuse,
          // or return a stamp that is stored with the receipt to mark it as crossing companies.
          const veredicto = veredictoDaBaixa({ ...daBaixa, titulo, tipo: 'receber' })
          recusarSe(veredicto.recusa)
          // Computes the change without writing it. A zero discount and a missing stamp are left
          // out of the receipt instead of being stored as empty fields.
          const recebido = receberDaFatura(
            fatura,
            {
              em,
              valorCentavos,
              contaBancariaId,
              ...(descontoCentavos && { descontoCentavos }),
              ...(veredicto.carimbo && { entreEmpresas: veredicto.carimbo }),
            },
            pedido.restoVenceEm,
          )
          if ('recusa' in recebido) throw recusa(recebido.recusa)
          t.atualizar(caminhoDaFatura(ator.orgId, fatura.id), recebido.mudanca)
          const motivo = `Fatura ${fatura.numero}`
          // The cash entry carries only the money that came in; the discount stays on the invoice.
          // The invoice id here is what undoing or deleting later uses to reverse the entry.
          const naConta = [{ faturaId: fatura.id, valorCentavos, dia: em, motivo }]
          const avisos = await baixarNoCaixa(t, ator, contaBancariaId, naConta)
          anotarNaTrilha(t, ator, {
            acao: 'alteracao',
            colecao: 'eventos_faturas',
            docId: fatura.id,
            antes: { ...fatura },
            depois: { ...fatura, ...recebido.mudanca },
          })
          // Notices from the cash account do not stop the receipt; they are added to the sentence
          // the person reads.
          return [recebido.frase, ...avisos].join(' ')
        })
      case 'desfazer-baixa':
        return banco.transacao(async t => {
          const fatura = await faturaDaPessoa(t, contexto, pedido.faturaId)
          recusarSe(
            abatidoDaFatura(fatura) !== pedido.recebidoVistoCentavos &&
              `O que a fatura ${fatura.numero} recebeu mudou desde que a lista se abriu. Confira antes de desfazer.`,
          )
          recusarSe(!motivoBasta(pedido.motivo) && 'Escreva o motivo do estorno (fica na trilha).')
          const desfeita = desfazerBaixa(fatura, { em: agoraEmISO(), por: ator.nome, motivo: pedido.motivo })
          if ('recusa' in desfeita) throw recusa(desfeita.recusa)
          gravarComData(abrirMesa(t, ator), 'eventos_faturas', fatura, desfeita)
          // Goes with the invoice change in the same transaction: without it the invoice would be
          // open again while the account still showed the money.
          await estornarNoCaixa(t, ator, { faturaId: fatura.id }, pedido.motivo)
          return 'Baixa desfeita — a fatura voltou para "em aberto".'
        })
      case 'mandar': {
        // Only the reading happens in the transaction; the sending comes after it, and the key
        // goes along to mandarFatura.
        const fatura = await banco.transacao(t => faturaDaPessoa(t, contexto, pedido.faturaId))
        recusarSe(fatura.status === 'cancelada' && 'Esta fatura está cancelada.')
        const { enviado, para, motivo } = await mandarFatura(contexto, ator.orgId, fatura, pedido.chave)
        if (!enviado)
          throw recusa(
            motivo === 'casa-sem-email'
              ? 'A casa não tem e-mail no cadastro.'
              : `A fatura não saiu: ${motivo ?? 'falha no envio'}.`,
          )
        const { recebimento } = await comRecebimento(banco, ator.orgId, fatura)
        // With nothing left to pay, a missing Pix code is not worth a warning.
        const semPix = saldoDaFaturaDeEvento(fatura) ? porQueSaiSemPix(recebimento) : null
        return `Fatura ${fatura.numero} enviada para ${para}.${semPix ? ` Atenção: foi SEM Pix — ${semPix}` : ''}`
      }
      case 'cancelar':
        return banco.transacao(async t => {
          const fatura = await faturaDaPessoa(t, contexto, pedido.faturaId)
          const { numero, status } = fatura
          recusarSe(presoAoExtrato(fatura.conciliacao))
          recusarSe(status !== 'emitida' && `A fatura ${numero} já está ${status}.`)
          // A page that did not send the figure gets the stored one as default, so the comparison
          // below passes.
          const { recebidoVistoCentavos: visto = abatidoDaFatura(fatura) } = pedido
          recusarSe(
            visto !== abatidoDaFatura(fatura) &&
              `A fatura ${numero} acabou de receber outra baixa. Confira antes de a cancelar.`,
          )
          // A night that is gone, or that has already moved to another invoice, is skipped and
          // does not hold up the cancellation.
          for (const eventoId of fatura.eventoIds) {
            const evento = await lerNoite(t, ator.orgId, eventoId)
            if (evento && daFatura(fatura, evento))
              marcarNoite(t, { ambiente: ator.orgId, ator }, evento, { gerada: false })
          }
          // Pelo dia em que recebeu, a linha do extrato ainda a acha.
          const { ultimoRecebimentoEm: pagoEm } = fatura
          t.atualizar(caminhoDaFatura(ator.orgId, fatura.id), { status: 'cancelada', ...(pagoEm && { pagoEm }) })
          anotarNaTrilha(t, ator, {
            acao: 'alteracao',
            colecao: 'eventos_faturas',
            docId: fatura.id,
            antes: { status },
            depois: { status: 'cancelada' },
          })
          const { cfgDp, cfgFat } = await lerTravas(t, `orgs/${ator.orgId}`)
          // What was received stays and the rest of the total goes. An invoice of 10000 with 3000
          // received gives 3000 - 10000 = -7000.
          const diferencaCentavos = (fatura.valorPagoCentavos ?? 0) - fatura.totalCentavos
          const noMes = avisoDoMesFechado(fatura.competencia, fechamentoQueVale(cfgDp, cfgFat).ate, {
            oQue: 'a receita',
            diferencaCentavos,
          })
          return `Fatura ${numero} cancelada — os eventos voltaram para a fila de cobrança.${noMes}`
        })
      case 'excluir':
        return banco.transacao(async t => {
          const fatura = await faturaDaPessoa(t, contexto, pedido.faturaId)
          recusarSe(fatura.status !== 'cancelada' && 'Só se exclui uma fatura cancelada.')
          recusarSe(presoAoExtrato(fatura.conciliacao))
          const todas = await faturasDasNoites(t, ator.orgId, fatura.eventoIds)
          const semEla = todas.filter(um => um.id !== fatura.id)
          // Compares each live invoice's discount with and without this one. If it covers 5000
          // already paid counting this invoice and 0 without it, it depends on this one, and the
          // deletion is refused.
          const desconta = semEla.find(
            um => um.status !== 'cancelada' && jaPagoNoDesconto(um, todas) > jaPagoNoDesconto(um, semEla),
          )
          recusarSe(
            desconta && `A fatura ${desconta.numero} desconta o que esta recebeu: cancele-a antes de excluir esta.`,
          )
          t.apagar(caminhoDaFatura(ator.orgId, fatura.id))
          // Cancelling leaves the cash entries alone, so money received on this invoice is
          // reversed only now.
          await estornarNoCaixa(t, ator, { faturaId: fatura.id }, `fatura ${fatura.numero} excluída`)
          // The whole invoice goes into the trail, since the document itself no longer exists
          // afterwards.
          anotarNaTrilha(t, ator, {
            acao: 'exclusao',
            colecao: 'eventos_faturas',
            docId: fatura.id,
            antes: { ...fatura },
            depois: null,
          })
          return `Fatura ${fatura.numero} excluída.`
        })
    }
  },
})
