/*
 * Carries out what an Admin asks of remessas already generated, each request inside one
 * transaction. The schema picks the action: importar and apagarCanceladas look up their own
 * remessas, while the others read one by id, which also checks whether the person may act for the
 * paying empresa. The handlers read the stored diárias through lerMesa, decide on them, and then
 * write through gravarAlteracoes or mudarPresenca. A refusal thrown on the way ends the request,
 * while partial refusals come back in the answer.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { abrirMesa, type MesaDeAlguem } from '@/data/servidor/mesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import { caminhoDoArquivoDaNoite } from '../../pagar/servidor/arquivoDaNoite'
import { mexerNaGaveta } from '../../pagar/servidor/pagarPorFora'
import { presoAoExtrato } from '../../presoAoExtrato'
import type { RemessaDeEvento } from '../../tiposDaNoite'
import { importarRetorno, type LinhaDoRetorno, repararPix } from '../conciliar'
import {
  aoSairDaRemessa,
  diariasDaRemessa,
  diariasDe,
  foiPagaPor,
  fraseDaContagem,
  nomeDaRemessa,
  pixDaRemessa,
} from '../estadoDasDiarias'
import { decodificarEtiqueta, lerRetornoCnab240 } from '../lerRetornoCnab240'
import {
  caminhoDaRemessa,
  gravarAlteracoes,
  lerMesa,
  lerRemessa,
  type MesaDasRemessas,
  soAsQueAlcanca,
} from './remessaNaMesa'

/**
 * Limits conteudo in characters; the request body as a whole may reach twice this, 16,000,000.
 */
const MAIOR_RETORNO = 8_000_000

/**
 * The acao field selects the shape, and TypeScript narrows Pedido by it further down. That is why
 * the two actions without remessaId must be dealt with before any code reads that field.
 */
const acao = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('importar'), nomeArquivo: z.string().max(200), conteudo: z.string().max(MAIOR_RETORNO) }),
  z.object({
    acao: z.literal('reparar'),
    remessaId: umId,
    reparo: z.enum(['devolver', 'marcar_paga', 'voltou']),
    etiquetas: z.array(z.string().max(300)).min(1).max(5000),
    motivo: z
      .string()
      .trim()
      .min(5, 'Escreva o motivo (o que o banco ou o extrato mostra) — fica gravado na diária.')
      .max(200),
  }),
  z.object({ acao: z.enum(['cancelar', 'liquidar', 'apagar']), remessaId: umId }),
  z.object({ acao: z.literal('apagarCanceladas') }),
])

type Pedido = z.output<typeof acao>

export interface ResultadoDoRetorno {
  banco: string
  dia: string | null
  pagos: LinhaDoRetorno[]
  recusados: LinhaDoRetorno[]
  agendados: LinhaDoRetorno[]
  semDono: LinhaDoRetorno[]
  repetidos: number
  maisAntigos: number
  alertas: string[]
  remessas: { id: string; nsa: number; frase: string; status: RemessaDeEvento['status'] }[]
}

export interface RespostaDaRemessa {
  frase: string
  /** O que não foi feito, e por quê. */
  recusas?: string[]
  /** Quem já tinha recebido por outro arquivo. */
  alertas?: string[]
  /**
   * Filled in by importar only; the other actions answer with the phrase and, at times, the lists
   * above.
   */
  retorno?: ResultadoDoRetorno
}

/**
 * Adds the request context to the mesa because lerRemessa needs it to check the limits of the
 * person asking.
 */
interface MesaDeQuemPaga extends MesaDeAlguem {
  contexto: Pick<Contexto, 'banco' | 'ator'>
}

/**
 * Finds the remessas by the NSA inside each payment's label, lets importarRetorno match payments
 * to diárias, and saves the result before building the answer. Both refusals come before any read
 * of the database, so a wrong or empty file costs nothing there.
 */
async function importar(
  { t, ator, agora }: MesaDeQuemPaga,
  { nomeArquivo, conteudo }: Extract<Pedido, { acao: 'importar' }>,
): Promise<RespostaDaRemessa> {
  const arquivo = lerRetornoCnab240(conteudo)
  recusarSe(
    !arquivo.ehRetorno &&
      'Este arquivo não é um RETORNO do banco (parece a própria remessa). Baixe o retorno no site do banco.',
  )
  recusarSe(!arquivo.pagamentos.length && 'O arquivo foi lido, mas não tem nenhum pagamento dentro.')
  // A label that cannot be decoded yields an empty array, which flatMap drops. The Set leaves one
  // NSA per remessa: 300 payments from two remessas give two numbers to search for.
  const numeros = new Set(arquivo.pagamentos.flatMap(({ seuNumero }) => decodificarEtiqueta(seuNumero)?.nsa ?? []))
  // With no NSA recognised the query is skipped, and the file is still processed against an empty
  // mesa.
  const achadas = numeros.size
    ? await t.buscar<RemessaDeEvento>(`orgs/${ator.orgId}/eventos_remessas`, { filtros: [['nsa', 'in', [...numeros]]] })
    : []
  // Remessas paid by an empresa outside the person's reach are dropped here, so their diárias
  // never get to importarRetorno.
  const mesa = await lerMesa(t, ator.orgId, await soAsQueAlcanca(t, ator, achadas))
  const lido = importarRetorno({ arquivo, nomeArquivo, agora, ...mesa })
  gravarAlteracoes(t, ator, lido, agora)
  const { pagos, recusados, agendados, semDono, repetidos, maisAntigos, alertas } = lido
  const sobram = semDono.length ? `, ${semDono.length} sem dono` : ''
  return {
    frase: `Retorno do ${arquivo.bancoNome} lido: ${pagos.length} pago(s), ${recusados.length} recusado(s), ${agendados.length} agendado(s)${sobram}.`,
    retorno: {
      banco: arquivo.bancoNome,
      dia: arquivo.dataArquivoISO,
      pagos,
      recusados,
      agendados,
      semDono,
      repetidos,
      maisAntigos,
      alertas,
      remessas: lido.remessas.map(({ remessa, contagem, status }) => ({
        id: remessa.id,
        nsa: remessa.nsa,
        frase: fraseDaContagem(contagem),
        status,
      })),
    },
  }
}

/**
 * The name falls back to the email, and then to an empty string, so nome is a string even for an
 * incomplete profile.
 */
const quemFaz = ({ uid, nome, email }: Ator) => ({ id: uid, nome: nome || email || '' })

/**
 * Applies one of three repairs to the chosen Pix labels of a single remessa. The state change is
 * saved first; if the remessa has a contaBancariaId, mexerNaGaveta is then called for the diárias
 * whose Pix changed, in the same transaction.
 */
async function reparar(
  { t, contexto, ator, agora }: MesaDeQuemPaga,
  { remessaId, reparo, etiquetas, motivo }: Extract<Pedido, { acao: 'reparar' }>,
): Promise<RespostaDaRemessa> {
  const remessa = await lerRemessa(t, contexto, remessaId)
  const mesa = await lerMesa(t, ator.orgId, [remessa])
  const feito = repararPix({ acao: reparo, remessa, etiquetas, motivo, agora, quem: quemFaz(ator), ...mesa })
  gravarAlteracoes(t, ator, feito, agora)
  if (remessa.contaBancariaId) {
    // The labels come from the result of repararPix and not from the request, since some of those
    // requested may have been refused.
    const mudaram = Object.keys(feito.remessas[0]?.conciliacao ?? {})
    // One Pix can cover several diárias, so each label expands to its ids and then to the
    // presenças, as they were read before the repair.
    const diarias = mudaram.flatMap(etiqueta => diariasDe(pixDaRemessa(remessa).get(etiqueta) ?? [], mesa.presencas))
    await mexerNaGaveta(t, ator, remessa, diarias, { dia: hoje(), volta: reparo === 'voltou' })
  }
  const oQue = {
    marcar_paga: 'marcado(s) como pago(s)',
    devolver: 'devolvido(s) à fila — entram na próxima remessa',
    voltou: 'devolvido(s) — as diárias que ficaram por pagar entram na próxima remessa',
  }[reparo]
  // With nothing done the phrase stays empty, and the reasons are in recusas.
  return {
    frase: feito.feitos ? `${feito.feitos} Pix ${oQue}.` : '',
    recusas: feito.recusas.map(({ texto }) => texto),
    alertas: feito.alertas,
  }
}

/**
 * A remessa without noExtrato passes undefined on. Callers use the result as a refusal text when
 * there is one.
 */
const presaAoExtrato = ({ noExtrato = {} }: RemessaDeEvento) => presoAoExtrato(Object.values(noExtrato)[0])

/** As diárias que ainda esperam o banco nesta remessa voltam à fila; diz quantas. */
function devolverTodas(
  { t, ator, agora }: MesaDeQuemPaga,
  remessa: RemessaDeEvento,
  { presencas }: MesaDasRemessas,
): number {
  // Only the ids that diariasDaRemessa reports as still waiting are released. They must exist in
  // presencas, because the lookup below takes that for granted.
  const { ids } = diariasDaRemessa(remessa, presencas)
  const saem = ids.map(id => presencas.get(id)!)
  // Stays on each diária so that later code can tell which cancelled file it came from.
  const arquivoCancelado = { remessaId: remessa.id, nsa: remessa.nsa }
  for (const presenca of saem)
    mudarPresenca(t, ator, presenca, { ...aoSairDaRemessa(presenca, agora), arquivoCancelado })
  // Those already paid by another remessa also leave this one but are not counted: of 5 released
  // with 1 carrying remessaQueJaPagou, the answer is 4.
  return saem.filter(({ remessaQueJaPagou }) => !remessaQueJaPagou).length
}

/**
 * Gives false for a remessa still 'gerada', which lets recusarSe pass; any other status becomes
 * the refusal text.
 */
const recusaPorJaEstar = (remessa: RemessaDeEvento) =>
  remessa.status !== 'gerada' && `A remessa ${nomeDaRemessa(remessa)} já está ${remessa.status}.`

async function cancelar(mesa: MesaDeQuemPaga, remessa: RemessaDeEvento): Promise<RespostaDaRemessa> {
  const { t, ator, agora } = mesa
  recusarSe(presaAoExtrato(remessa))
  recusarSe(recusaPorJaEstar(remessa))
  const quantas = devolverTodas(mesa, remessa, await lerMesa(t, ator.orgId, [remessa]))
  // diariasMarcadas is set because devolverTodas has just written arquivoCancelado on the diárias.
  // The periodic routine picks cancelled remessas where this field is null, and so leaves this one
  // alone.
  t.atualizar(caminhoDaRemessa(ator.orgId, remessa.id), {
    status: 'cancelada',
    canceladaEm: agora,
    diariasMarcadas: true,
  })
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'eventos_remessas',
    docId: remessa.id,
    antes: { status: 'gerada' },
    depois: { status: 'cancelada' },
  })
  return { frase: `Remessa cancelada — ${quantas} diária(s) de volta à fila.` }
}

/**
 * Settles the whole remessa by hand, in one of two ways. Without Pix labels the waiting diárias
 * are marked as paid directly; with them the work goes through repararPix, so that the conciliacao
 * of each Pix is recorded too.
 */
async function liquidar({ t, ator, agora }: MesaDeQuemPaga, remessa: RemessaDeEvento): Promise<RespostaDaRemessa> {
  recusarSe(recusaPorJaEstar(remessa))
  const mesa = await lerMesa(t, ator.orgId, [remessa])
  const { ids, naoEncontradas } = diariasDaRemessa(remessa, mesa.presencas)
  const esperam = new Set(ids)
  // Ids no longer found are mentioned only when there are some: 10 settled and 2 gone give '10
  // diária(s) baixadas, 2 não existem mais'.
  const baixadas = (quantas: number) =>
    `Remessa liquidada — ${quantas} diária(s) baixadas${naoEncontradas ? `, ${naoEncontradas} não existem mais` : ''}.`
  const pix = pixDaRemessa(remessa)
  // No label means nothing for repararPix to work on, so the diárias, the status and the trail are
  // written here.
  if (!pix.size) {
    for (const presencaId of esperam)
      mudarPresenca(t, ator, mesa.presencas.get(presencaId)!, {
        pagamento: 'pago',
        pagoEm: agora,
        pagamentoOrigem: 'manual',
      })
    t.atualizar(caminhoDaRemessa(ator.orgId, remessa.id), { status: 'paga', pagaEm: agora })
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'eventos_remessas',
      docId: remessa.id,
      antes: { status: 'gerada' },
      depois: { status: 'paga' },
    })
    return { frase: baixadas(esperam.size) }
  }
  // Quem o banco recusou já voltou à fila: dá-la por paga deixaria a pessoa sem receber.
  const etiquetas = [...pix].filter(([, ids]) => ids.some(um => esperam.has(um))).map(([etiqueta]) => etiqueta)
  // Reached when every Pix left has no waiting diária; stopping here avoids a settlement that
  // changes nothing.
  recusarSe(!etiquetas.length && 'Nenhuma diária desta remessa espera o banco.')
  const feito = repararPix({
    acao: 'marcar_paga',
    motivo: 'Liquidar (baixa da remessa inteira)',
    remessa,
    etiquetas,
    agora,
    quem: quemFaz(ator),
    ...mesa,
  })
  gravarAlteracoes(t, ator, feito, agora)
  // The status comes from repararPix and may differ from 'paga' when some Pix went back to the
  // queue; the phrase then says so.
  const ficou = feito.remessas[0]?.status
  return {
    frase: `${baixadas(feito.presencas.length)}${ficou === 'paga' ? '' : ' Há Pix devolvidos à fila: a remessa fica como conciliada.'}`,
    recusas: feito.recusas.map(({ texto }) => texto),
    alertas: feito.alertas,
  }
}

/**
 * Returns the reason to keep the remessa, or false if it may go. The batch deletion collects this
 * text, while apagar refuses with it.
 */
function porQueNaoSeApaga(remessa: RemessaDeEvento, { presencas }: MesaDasRemessas): string | false {
  const preso = presaAoExtrato(remessa)
  if (preso) return `${nomeDaRemessa(remessa)}: ${preso}`
  // Também a cancelada as tem, se o banco a pagou assim mesmo.
  const pagas = diariasDe(remessa.presencaIds, presencas).filter(presenca => foiPagaPor(remessa, presenca)).length
  // Sem ela, a linha do extrato já não acharia o Pix, e a diária sairia do caixa outra vez, como despesa nova.
  return (
    pagas > 0 &&
    `A remessa ${nomeDaRemessa(remessa)} já pagou ${pagas} diária(s), e não se apaga: é por ela que o extrato se concilia, e ela guarda o INSS de cada pessoa no mês, e quanto saiu do banco.`
  )
}

/**
 * Releases the waiting diárias before deleting the remessa and its stored arquivo, so none is left
 * pointing at a record that is gone. It tests the refusal itself, whoever calls it.
 */
async function apagar(mesa: MesaDeQuemPaga, remessa: RemessaDeEvento): Promise<number> {
  const { t, ator } = mesa
  const lida = await lerMesa(t, ator.orgId, [remessa])
  recusarSe(porQueNaoSeApaga(remessa, lida))
  const quantas = devolverTodas(mesa, remessa, lida)
  t.apagar(caminhoDaRemessa(ator.orgId, remessa.id))
  t.apagar(caminhoDoArquivoDaNoite(ator.orgId, remessa.id))
  // The trail keeps the deleted record without its list of ids, which can be long.
  const { presencaIds: _, ...resumo } = remessa
  anotarNaTrilha(t, ator, {
    acao: 'exclusao',
    colecao: 'eventos_remessas',
    docId: remessa.id,
    antes: resumo,
    depois: null,
  })
  return quantas
}

/** Tudo o que acontece a uma remessa depois de gerada. A remessa é dinheiro: só o Admin. */
export default funcao({
  entrada: acao,
  corpoMaximo: 2 * MAIOR_RETORNO,
  longos: ['conteudo'],
  // Both conditions must hold: an Admin who may not edit is turned away as well.
  quem: ator => temPapel(ator, 'Admin') && atorPode(ator, 'editar'),
  executar: (pedido, contexto): Promise<RespostaDaRemessa> =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const mesa: MesaDeQuemPaga = { ...abrirMesa(t, ator), contexto }
      if (pedido.acao === 'importar') return importar(mesa, pedido)
      if (pedido.acao === 'reparar') return reparar(mesa, pedido)
      if (pedido.acao === 'apagarCanceladas') {
        const todas = await t.buscar<RemessaDeEvento>(`orgs/${ator.orgId}/eventos_remessas`, {
          filtros: [['status', '==', 'cancelada']],
        })
        const canceladas = await soAsQueAlcanca(t, ator, todas)
        if (!canceladas.length) throw recusa('Nenhuma remessa cancelada.')
        const lida = await lerMesa(t, ator.orgId, canceladas)
        // Refusals are gathered instead of thrown, because a throw would undo the deletions
        // already made in this transaction. With 5 cancelled and 2 refused, the phrase says '3 de
        // 5'.
        const recusas: string[] = []
        for (const remessa of canceladas) {
          const porque = porQueNaoSeApaga(remessa, lida)
          if (porque) recusas.push(porque)
          else await apagar(mesa, remessa)
        }
        const apagadas = canceladas.length - recusas.length
        return { frase: `${apagadas} de ${canceladas.length} remessa(s) cancelada(s) apagada(s).`, recusas }
      }
      // From here on the action is reparable to one remessa: cancelar, liquidar or, by
      // elimination, apagar.
      const remessa = await lerRemessa(t, contexto, pedido.remessaId)
      if (pedido.acao === 'cancelar') return cancelar(mesa, remessa)
      if (pedido.acao === 'liquidar') return liquidar(mesa, remessa)
      const quantas = await apagar(mesa, remessa)
      return { frase: `Remessa apagada — ${quantas} diária(s) de volta à fila.` }
    }),
})
