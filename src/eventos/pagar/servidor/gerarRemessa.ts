/*
 * Generates the bank file for a set of diárias inside the caller's transaction, and works out the
 * INSS receipt that can reduce what they pay. The receipt rule is read beforehand;
 * reciboDasDiarias then joins it with tax data, the paying company and what restoDoMes finds for
 * the same people. gerarRemessa runs its checks, swaps in the net values and compares the total
 * with the one the user saw. Only then does it take a number, build the file, and write the
 * remessa, the stored file and the mark on the presences.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { baseComOContador } from '@/data/contador/linhasPublicadas'
import { type Leitor, marcaDoAmbiente, valoresPublicados } from '@/data/contador/servidor/publicados'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { RemessaRecusada } from '@/financeiro/remessa/campos'
import { chaveDaContaQuePaga, empresaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { erroDaDataDaRemessa, SEM_CONTA_QUE_PAGA } from '@/financeiro/remessa/recusaDaRemessa'
import { proximoNsa } from '@/financeiro/remessa/servidor/proximoNsa'
import type { ContaDaRemessa, RemessaConfig, RemessaGerada } from '@/financeiro/remessa/tipos'
import { trocasPorConferir } from '../../alinhar/pixTrocado'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import { valor } from '../../noite/valores'
import { foiAoBanco } from '../../pagamentoDaPresenca'
import { CONFIG_DO_RECIBO, chaveDoReciboLigada } from '../../recibo/chaveDoRecibo'
import { type CalculoDoRecibo, calcularReciboDoLote, chaveDoMesDaPessoa, resumoDoReciboDoLote } from '../../recibo/inss'
import { conferirQuemPaga } from '../../remessas/servidor/remessaNaMesa'
import type { DadosFiscaisDoPrestador, EventoEmLista } from '../../tipos'
import type { PresencaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import { arquivosCancelados, recusaDosCancelados } from '../arquivosCancelados'
import { DIARIAS_POR_ARQUIVO, elegibilidadeDoPagamento, fraseDosSemValor, pagamentosDasDiarias } from '../elegibilidade'
import { remessaNova } from '../remessaNova'
import { type ArquivoDaNoite, caminhoDoArquivoDaNoite } from './arquivoDaNoite'

/** O que se lê antes da transação: muda raramente, e é muito. */
export interface RegraDoRecibo {
  aplica: boolean
  /**
   * Includes the accountant's published values only when aplica is true; otherwise it is the
   * environment's base as read.
   */
  base: BaseParaCalculo
}

/** Só quem trabalha com o contador e ligou o recibo desconta o INSS das diárias. */
export async function lerRegraDoRecibo(banco: Leitor, ambiente: string): Promise<RegraDoRecibo> {
  const [marca, chave] = await Promise.all([
    marcaDoAmbiente(banco, ambiente),
    banco.ler<{ ligada?: unknown }>(`orgs/${ambiente}/config/${CONFIG_DO_RECIBO}`),
  ])
  const aplica = marca.acesso && chaveDoReciboLigada(chave)
  const base = await baseDoAmbiente(banco, ambiente)
  // The published values are fetched only when the receipt applies, which spares that read for
  // everyone else.
  return { aplica, base: aplica ? baseComOContador(base, await valoresPublicados(banco, ambiente)) : base }
}

/** O que as outras remessas já descontaram dessas pessoas nos mesmos meses, e o que ainda se lhes deve neles. */
export async function restoDoMes(
  t: Transacao,
  ambiente: string,
  presencas: readonly Pick<PresencaDeEvento, 'id' | 'prestadorId' | 'data'>[],
): Promise<{ jaDescontado: Map<string, number>; foraDoTeto: Map<string, number>; porPagar: PresencaDeEvento[] }> {
  const raiz = `orgs/${ambiente}`
  const pessoas = [...new Set(presencas.map(({ prestadorId }) => prestadorId))]
  const meses = new Set(presencas.map(({ data }) => data.slice(0, 7)))
  // The first seven characters of a date are its year and month, and in that form text order is
  // time order: presences from March and January of one year start the search on January 1. The
  // list must not be empty, or there would be no month to start from; reciboDasDiarias returns
  // earlier in that case.
  const primeira = `${[...meses].sort()[0]}-01`
  // There is no upper date. Discounts are grouped later by the competencia stored in the receipt,
  // and open diárias are narrowed to the months wanted.
  const todas = await t.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
    filtros: [
      ['prestadorId', 'in', pessoas],
      ['data', '>=', primeira],
    ],
  })
  const ids = [...new Set(todas.flatMap(({ remessaId, pagamento }) => (pagamento !== 'pendente' && remessaId) || []))]
  const remessas = ids.length
    ? mapaPorId(await t.buscar<RemessaDeEvento>(`${raiz}/eventos_remessas`, { filtros: [[CAMPO_ID, 'in', ids]] }))
    : new Map<string, RemessaDeEvento>()
  const jaDescontado = new Map<string, number>()
  const foraDoTeto = new Map<string, number>()
  for (const { id, prestadorId, remessaId } of todas) {
    // Gives undefined when there is no remessa, no receipt in it or no entry for this presence;
    // such a presence adds nothing to the sums.
    const daqui = remessas.get(remessaId ?? '')?.recibo?.porPresenca[id]
    if (!daqui) continue
    const chave = chaveDoMesDaPessoa(prestadorId, daqui.competencia)
    // Adds up by person and month: discounts of 1100 and 550 under the same key give 1650.
    // foraDoTeto is summed the same way, with a missing amount counted as 0.
    jaDescontado.set(chave, (jaDescontado.get(chave) ?? 0) + daqui.descontoCentavos)
    foraDoTeto.set(chave, (foraDoTeto.get(chave) ?? 0) + (daqui.foraDoTetoCentavos ?? 0))
  }
  // The diárias being calculated now turn up in this search too. They are left out of porPagar
  // because calcularReciboDoLote already gets them as presencas.
  const destas = new Set(presencas.map(({ id }) => id))
  const abertas = todas.filter(um => !foiAoBanco(um) && !destas.has(um.id) && meses.has(um.data.slice(0, 7)))
  const noites = abertas.length
    ? await t.buscar<EventoEmLista>(`${raiz}/eventos_em_lista`, {
        filtros: [[CAMPO_ID, 'in', [...new Set(abertas.map(({ eventoId }) => eventoId))]]],
      })
    : []
  // Only the status Cancelado removes a night, so an open diária whose night does not come back
  // from the list still counts as owed.
  const canceladas = new Set(noites.flatMap(({ id, status }) => (status === 'Cancelado' ? id : [])))
  return { jaDescontado, foraDoTeto, porPagar: abertas.filter(({ eventoId }) => !canceladas.has(eventoId)) }
}

/**
 * Used when there is no calculation: with both maps empty, no diária is blocked and none has a net
 * value, so the stored values are paid.
 */
const SEM_RECIBO: Pick<CalculoDoRecibo, 'aplica' | 'porPresenca' | 'bloqueadas'> = {
  aplica: false,
  porPresenca: {},
  bloqueadas: {},
}

/**
 * Returns two nulls, before any read, when the receipt does not apply or there are no presences.
 * Without conta, as in the preview, the calculation runs with no paying company and empresaId is
 * null.
 */
export async function reciboDasDiarias(
  t: Transacao,
  ambiente: string,
  { aplica, base }: RegraDoRecibo,
  presencas: readonly PresencaDeEvento[],
  conta?: Pick<ContaDaRemessa, 'cnpj'>,
): Promise<{ calculo: CalculoDoRecibo | null; empresaId: string | null }> {
  if (!aplica || !presencas.length) return { calculo: null, empresaId: null }
  const raiz = `orgs/${ambiente}`
  const fiscais = await t.buscar<DadosFiscaisDoPrestador>(`${raiz}/prestadores_fiscal`, {
    filtros: [[CAMPO_ID, 'in', [...new Set(presencas.map(({ prestadorId }) => prestadorId))]]],
  })
  // Quem paga é a empresa da conta: é dela a contribuição por cima.
  const empresa = (conta && empresaQuePaga(conta, await t.buscar<Empresa>(`${raiz}/empresas`))) ?? null
  const calculo = calcularReciboDoLote({
    aplica,
    base,
    presencas,
    empresa,
    fiscais: mapaPorId(fiscais),
    ...(await restoDoMes(t, ambiente, presencas)),
  })
  return { calculo, empresaId: empresa?.id ?? null }
}

/**
 * Turns a refusal raised while building the file into a recusa with the same message, and lets
 * other errors through unchanged.
 */
const montar: typeof remessaNova = pedido => {
  try {
    return remessaNova(pedido)
  } catch (erro) {
    throw erro instanceof RemessaRecusada ? recusa(erro.message) : erro
  }
}

/** O que quem gera o arquivo confirmou, por se lhe ter perguntado. */
export const CONFIRMADO = {
  /** Os arquivos cancelados que o banco não pagou. */
  arquivosNaoPagos: z.array(z.string().max(128)).max(DIARIAS_POR_ARQUIVO).default([]),
  /** Como as dá `trocasPorConferir`. */
  chavesConferidas: z
    .array(z.string().max(300))
    .max(2 * DIARIAS_POR_ARQUIVO)
    .default([]),
}

const tresPrimeiros = (itens: readonly string[]) => itens.slice(0, 3).join('; ')

export interface PedidoDeRemessa extends z.output<z.ZodObject<typeof CONFIRMADO>> {
  presencaIds: readonly string[]
  contaQuePaga: string
  dataPagamento: Dia
  /**
   * The sum the user saw, in centavos and after INSS where the receipt applies; it must equal the
   * recomputed total exactly.
   */
  totalVistoCentavos: number
  /** O nome da remessa nas listas, e a noite dela, quando é de uma só. */
  nomear: (elegiveis: readonly PresencaDeEvento[]) => Pick<RemessaDeEvento, 'eventoId' | 'eventoNome'>
}

/** O número, o arquivo e a marca de cada diária saem juntos, ou nada sai: duas pessoas ao mesmo tempo não pagam em dobro. */
export async function gerarRemessa(
  t: Transacao,
  contexto: Pick<Contexto, 'banco' | 'ator'>,
  regra: RegraDoRecibo,
  pedido: PedidoDeRemessa,
): Promise<RemessaGerada> {
  const { dataPagamento } = pedido
  const { ator } = contexto
  const { orgId } = ator
  const raiz = `orgs/${orgId}`
  // The diárias are read again inside the transaction, so the checks below judge their stored
  // state and not what the screen showed. The Set asks for a repeated id once.
  const presencas = await t.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
    filtros: [[CAMPO_ID, 'in', [...new Set(pedido.presencaIds)]]],
  })
  for (const eventoId of new Set(presencas.map(presenca => presenca.eventoId))) {
    const evento = await lerNoiteDaPessoa(t, ator, eventoId)
    recusarSe(evento.status === 'Cancelado' && `${evento.localNome}: o evento foi cancelado.`)
  }
  const fichas = await t.buscar<Prestador>(`${raiz}/prestadores`, {
    filtros: [[CAMPO_ID, 'in', [...new Set(presencas.map(({ prestadorId }) => prestadorId))]]],
  })
  // Diárias with a motivo are dropped here without a message, while the checks that follow refuse
  // the whole file. If the user had counted a dropped value, the total comparison further down no
  // longer matches.
  const elegiveis = elegibilidadeDoPagamento(presencas, mapaPorId(fichas)).filter(({ motivo }) => !motivo)
  recusarSe(!elegiveis.length && 'Ninguém elegível para pagamento neste evento.')
  recusarSe(fraseDosSemValor(elegiveis.map(({ presenca }) => presenca)))
  const cancelados = arquivosCancelados(elegiveis.map(({ presenca }) => presenca))
  // Leaves out the cancelled files the user has confirmed as not paid; those remaining go into the
  // refusal.
  recusarSe(recusaDosCancelados(cancelados.filter(({ remessaId }) => !pedido.arquivosNaoPagos.includes(remessaId))))
  // Every pending key change of a person must be among the confirmed ones; a single missing one
  // stops the file.
  const porConferir = elegiveis.find(({ prestador }) =>
    trocasPorConferir(prestador).some(troca => !pedido.chavesConferidas.includes(troca)),
  )
  recusarSe(
    porConferir &&
      `A chave Pix de ${porConferir.presenca.prestadorNome} mudou há pouco: confira-a com quem recebe, e abra de novo este pagamento.`,
  )
  recusarSe(erroDaDataDaRemessa(dataPagamento, hoje()))
  // The account comes from the stored settings, and the request only carries its key. If the
  // account was changed so that its key differs, nothing matches and the file is refused.
  const conta = (await t.ler<RemessaConfig>(`${raiz}/config/remessa`))?.contas?.find(
    uma => chaveDaContaQuePaga(uma) === pedido.contaQuePaga,
  )
  if (!conta) throw recusa(SEM_CONTA_QUE_PAGA)
  await conferirQuemPaga(t, contexto, conta.cnpj)

  // These keep the stored gross values, which feed the receipt and the diariasCentavos of the
  // record. The net values live only in aPagar.
  const pagas = elegiveis.map(({ presenca }) => presenca)
  const { calculo, empresaId } = await reciboDasDiarias(t, orgId, regra, pagas, conta)
  const { porPresenca, bloqueadas } = calculo ?? SEM_RECIBO
  const presas = pagas.flatMap(({ id, prestadorNome }) =>
    bloqueadas[id] ? [`${prestadorNome} (${bloqueadas[id]})`] : [],
  )
  recusarSe(
    presas.length > 0 &&
      `${presas.length} diária(s) com o recibo pendente não podem ir ao banco: ${tresPrimeiros(presas)}`,
  )
  // Works on copies, so pagas stays gross. A diária of 20000 whose liquidoCentavos is 17800 goes
  // out as 17800; a net of 0 stays 0, because ?? falls back only when there is no entry.
  const aPagar = elegiveis.map(item => ({
    ...item,
    presenca: {
      ...item.presenca,
      diariaCentavos: porPresenca[item.presenca.id]?.liquidoCentavos ?? valor(item.presenca.diariaCentavos),
    },
  }))
  const pagamentos = pagamentosDasDiarias(aPagar)
  const total = pagamentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // If the user saw 35000 and the sum is now 33000, the file is refused and the new total shown.
  // This comes before proximoNsa, so no number is asked for until the checks have passed.
  if (total !== pedido.totalVistoCentavos)
    throw recusa(`As diárias mudaram: agora o arquivo sairia com ${formatarCentavos(total)}. Confira de novo.`)
  const nsa = await proximoNsa(t, orgId, conta)
  const { arquivo, remessa } = montar({ conta, nsa, dataPagamento, pagamentos, presencas: pagas })
  const remessaId = novoId()
  // remessaNova leaves out eventoId and eventoNome, and nomear supplies them here from the diárias
  // that really go in the file.
  t.criar(`${raiz}/eventos_remessas/${remessaId}`, {
    ...remessa,
    ...pedido.nomear(pagas),
    ...resumoDoReciboDoLote(calculo, agoraEmISO(), empresaId),
    criadoEm: new Date(),
  })
  const { conteudo, nomeArquivo } = arquivo
  const guardado: ArquivoDaNoite = { conteudo, nomeArquivo, dataPagamento }
  // Stored under the id of the remessa, so the exact text sent can be found again from it.
  t.criar(caminhoDoArquivoDaNoite(orgId, remessaId), guardado)
  // From this mark on, porqueNaoCorrige refuses to change these values. arquivoCancelado is
  // cleared only where it was set, so the other presences don't gain the field.
  for (const presenca of pagas)
    mudarPresenca(t, ator, presenca, {
      pagamento: 'em_remessa',
      remessaId,
      ...(presenca.arquivoCancelado && { arquivoCancelado: null }),
    })
  return arquivo
}
