/*
 * Sends the automatic collection messages of one environment by e-mail and WhatsApp, Monday to
 * Saturday. The run reads settings, contacts, promises and issuers once into a Rodada that the
 * helpers share. A first plan picks the invoices; each is then read and planned again just before
 * its message goes out, since the loop can take a while. Active groups come next, each turned into
 * a cover that cobrar handles like an invoice. A step that went out is noted on the record in a
 * transaction, and a failure is logged for invoices or stored on the document for groups.
 */
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { COLECAO_DOS_CONTATOS } from '@/cadastro/clientes/contatosDoCliente'
import type { Cliente, ContatosDoCliente } from '@/cadastro/tipos'
import { type CanaisGuardados, DOCUMENTO_DOS_CANAIS, numeroLeva } from '@/comunicacao/avisar/canais'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { mandarPorWhatsApp } from '@/comunicacao/avisar/servidor/mandarPorWhatsApp'
import type { DesfechoDoEnvio } from '@/comunicacao/avisar/tipos'
import {
  type ConexaoGuardada,
  DOCUMENTO_DA_CONEXAO,
  DOCUMENTO_DOS_ENVIOS,
  type EnviosPeloWhatsApp,
} from '@/comunicacao/conversas/conexao'
import { itemDeEnvioLigado } from '@/comunicacao/conversas/rotulos'
import type { ConversaWhatsApp } from '@/comunicacao/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { comPontoFinal, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { CanalDaRegua, CobrancaAutomatica, EtapaDaRegua } from '@/folha/parametros/cobrancaAutomatica'
import { vencimentoEstimado } from '../../fatura/vencimento'
import { vencimentoParaCliente } from '../../papeis/faturaParaCliente'
import { saldoEmAbertoDaFatura } from '../../retencoes/retencoesNaBaixa'
import type { Fatura } from '../../tipos'
import { capaParaARegua } from '../agrupada/capaParaARegua'
import { situacaoDaCobranca } from '../agrupada/situacaoDaCobranca'
import type { CobrancaAgrupada } from '../agrupada/tipos'
import type { ContextoDoWhatsapp } from '../canaisDaEtapa'
import {
  type AcompanhamentoDaCobranca,
  comAsDosGrupos,
  type FaturasPausadas,
  faturasPausadas,
  type Promessas,
  promessasDasFaturas,
} from '../pausaDaCobranca'
import { type EnvioDaRegua, type PedidoDoPlano, planoDaRegua, registrarEnvioDaRegua } from '../planoDaRegua'
import { prazoCombinado } from '../prazoCombinado'
import { faturaNoDiaPrevisto } from '../recebimento'
import { CHAVE_DA_REGUA_NO_WHATSAPP, nomeDaCarta } from '../regua'
import { cartaDeCobranca, lerEmissores } from './cartaAoCliente'
import { lerFaturasDaCobranca } from './cobrancaNaMesa'

const UM_DIA_MS = 86_400_000

/**
 * Each phrase finishes the sentence begun in textoDaEtapa, so it starts with a lower-case verb and
 * brings its own full stop. The delay arrives already in words, or empty when there is none, which
 * is how the vencimento phrase chooses between overdue and due today.
 */
const FRASES: Record<EtapaDaRegua['tom'], (atraso: string) => string> = {
  lembrete: () => 'vence nos próximos dias.',
  vencimento: atraso => (atraso ? `venceu há ${atraso}.` : 'vence hoje.'),
  atraso: atraso => `está em aberto há ${atraso}.`,
  urgente: atraso =>
    `continua em aberto, ${atraso} depois do vencimento. Pedimos o pagamento ainda hoje, ou um contato.`,
}

function textoDaEtapa({ etapa, diasDeAtraso, clienteNome }: EnvioDaRegua, fatura: Fatura, titulo: string) {
  const frase = FRASES[etapa.tom](diasDeAtraso ? pluralizar(diasDeAtraso, 'dia', 'dias') : '')
  // With an estimated due date the phrase about the delay is dropped, and the text gives the
  // expected date and asks about the acceptance of the measurement instead. Both variants must end
  // in a comma, because abertura goes straight on with 'desconsidere esta mensagem'.
  const oQueFalta = vencimentoEstimado(fatura)
    ? `vence ${vencimentoParaCliente(fatura)}, e ainda não recebemos o atesto da medição. Se já atestou,`
    : `${frase} Se o pagamento já foi feito,`
  return {
    assunto: `${nomeDaCarta(fatura, etapa)}: ${titulo}`,
    abertura: `Olá, ${comPontoFinal(clienteNome)}\n\nA ${titulo} ${oQueFalta} desconsidere esta mensagem.`,
  }
}

interface Rodada {
  meios: Meios
  ambiente: string
  raiz: string
  emissores: Awaited<ReturnType<typeof lerEmissores>>
  /** O modelo do WhatsApp que a empresa escolheu para cobrar. */
  modelo: string
  /**
   * Invoices are left out because each call to planoDaRegua brings its own. Promises and pauses
   * are required here, since anotarEtapas and capaParaARegua read them directly.
   */
  plano: Omit<PedidoDoPlano, 'faturas'> & { promessas: Promessas; pausadas: FaturasPausadas }
}

/** `cobrado` é como se leu antes de mandar a carta, e `em` é essa hora: o prazo pode ter mudado enquanto ela saía. */
const anotarEtapas = ({ meios, plano }: Rodada, caminho: string, cobrado: Fatura, envio: EnvioDaRegua, em: string) =>
  meios.banco.transacao(async t => {
    // Read again inside the transaction, so the note builds on what is stored now; if the record
    // has gone meanwhile, nothing is written.
    const titulo = await t.ler<Fatura>(caminho)
    if (!titulo) return
    // Joins two moments: the terms the letter was written under, and the steps stored by now. A
    // step another run noted in between is therefore seen and not noted twice. Steps are looked up
    // as text, so step 5 is searched for as '5'.
    const { feitas } = prazoCombinado({ ...cobrado, cobrancas: titulo.cobrancas }, plano.promessas.get(cobrado.id))
    if (!feitas.has(String(envio.etapa.dias))) t.atualizar(caminho, registrarEnvioDaRegua(titulo, envio, em))
  })

/** Responde por que a etapa da vez não saiu. A chave se reserva antes de mandar: duas rodadas, uma carta. */
async function cobrar(
  rodada: Rodada,
  colecao: 'faturas' | 'cobrancas_agrupadas',
  titulo: Fatura,
): Promise<string | null> {
  const { meios, ambiente, raiz, plano } = rodada
  // The plan is cut down to this one title and its client, so it says whether this title still has
  // a step due, going by what was just read.
  const clientes = plano.clientes.filter(({ id }) => id === titulo.clienteId)
  const { enviar, semEmail } = planoDaRegua({ ...plano, clientes, faturas: [titulo] })
  const [envio] = enviar
  const em = agoraEmISO()
  // No envio means there is nothing to send. Only the missing e-mail yields a reason; null tells
  // the callers there is nothing to report.
  if (!envio) return semEmail ? 'não há e-mail na ficha do contratante' : null
  const nome = `${colecao === 'faturas' ? 'fatura' : 'cobrança'} ${titulo.numero || titulo.id}`
  const aCobrar = faturaNoDiaPrevisto(titulo, plano.hoje)
  const carta = cartaDeCobranca(textoDaEtapa(envio, titulo, nome), aCobrar, rodada.emissores)
  // Shared by both channels. The key joins collection, title, deadline and step: a second attempt
  // at step 5 under the same deadline repeats the key, while a newly agreed deadline makes a
  // different one, so the same step can be sent again.
  const comum = {
    ambiente,
    aviso: 'financeiro.cobranca-regua' as const,
    chave: `regua/${colecao}/${titulo.id}/${envio.prazo}/${envio.etapa.dias}`,
    origem: { colecao, id: titulo.id },
  }
  const paraPorSetor = envio.destinatarioPorSetor ?? []
  // Functions rather than promises, so building this record sends nothing; only the channels
  // listed in envio.canais are called.
  const enviarPor: Record<CanalDaRegua, () => Promise<DesfechoDoEnvio>> = {
    email: () =>
      enviarAviso(meios, { ...comum, carta, para: paraPorSetor.flatMap(({ emails }) => emails), paraPorSetor }),
    whatsapp: () =>
      mandarPorWhatsApp(meios, {
        ...comum,
        para: { nome: envio.clienteNome, telefone: clientes[0]?.telefone },
        texto: carta.texto,
        ...(rodada.modelo && { modelo: { nome: rodada.modelo, idioma: 'pt_BR' } }),
        valores: [
          envio.clienteNome,
          nome,
          formatarCentavos(saldoEmAbertoDaFatura(aCobrar)),
          vencimentoParaCliente(titulo) || 'a combinar',
        ],
      }),
  }
  const desfechos = await Promise.all(envio.canais.map(async canal => ({ canal, desfecho: await enviarPor[canal]() })))
  // One channel that worked is enough for the step to count. If e-mail goes out and WhatsApp
  // refuses, canais is ['email'], the step is noted with that channel alone, and the answer is
  // null.
  const canais = desfechos.filter(({ desfecho }) => desfecho.ok).map(({ canal }) => canal)
  // When no channel worked the step is left unmarked, and the reasons come back joined by '; '.
  if (!canais.length) return desfechos.map(({ desfecho }) => (desfecho.ok ? '' : desfecho.motivo)).join('; ')
  await anotarEtapas(rodada, `${raiz}/${colecao}/${titulo.id}`, titulo, { ...envio, canais }, em)
  return null
}

async function cobrarGrupo(rodada: Rodada, cobranca: CobrancaAgrupada): Promise<void> {
  const { meios, raiz, plano } = rodada
  // The balance is worked out from the group's invoices as they are now, and not from the stored
  // summary.
  const faturas = await lerFaturasDaCobranca(meios.banco, raiz, cobranca)
  const { saldoCentavos } = situacaoDaCobranca(cobranca, faturas, plano.hoje)
  const capa = capaParaARegua(cobranca, saldoCentavos, faturas, plano.pausadas)
  // Without a cover there is nothing to charge, and a notice already on the group stays as it was.
  if (!capa) return
  // The group's promises travel in a Rodada made for this call, because anotarEtapas looks them up
  // in plano.promessas by the id of the title charged.
  const promessas = comAsDosGrupos(plano.promessas, [cobranca])
  const texto = await cobrar({ ...rodada, plano: { ...plano, promessas } }, 'cobrancas_agrupadas', capa)
  // Writes only when there is a reason to show or an earlier notice to clear, so a group that had
  // no notice and still needs none costs no write.
  if (texto || cobranca.avisoDaRegua)
    await meios.banco.atualizar(`${raiz}/cobrancas_agrupadas/${cobranca.id}`, {
      avisoDaRegua: texto ? { em: agoraEmISO(), texto } : null,
    })
}

/** Se o número oficial pode cobrar, e quem escreveu nas últimas 24 horas. */
async function lerWhatsApp({ banco }: Meios, raiz: string, template: string): Promise<ContextoDoWhatsapp> {
  const ler = <T>(id: string) => banco.ler<T>(`${raiz}/config/${id}`)
  const conexao = await ler<ConexaoGuardada>(DOCUMENTO_DA_CONEXAO)
  const envios = await ler<EnviosPeloWhatsApp>(DOCUMENTO_DOS_ENVIOS)
  const canais = await ler<CanaisGuardados>(DOCUMENTO_DOS_CANAIS)
  const pode =
    !!conexao?.conectado &&
    itemDeEnvioLigado(envios, CHAVE_DA_REGUA_NO_WHATSAPP) &&
    numeroLeva(canais, 'oficial', 'transacional')
  // All three conditions must hold: the connection is up, this kind of sending is switched on, and
  // the official number carries transactional messages. Otherwise the conversations are not even
  // read.
  if (!pode) return { conectado: false }
  // The filter compares text. ISO timestamps in UTC have a fixed width, so their text order is
  // also their order in time.
  const ontem = new Date(Date.now() - UM_DIA_MS).toISOString()
  const conversas = await banco.buscar<ConversaWhatsApp>(`${raiz}/wa_conversas`, {
    filtros: [['janelaClienteEm', '>=', ontem]],
  })
  const falas = conversas.map(({ chave, janelaClienteEm }) => [chave, janelaClienteEm])
  return { conectado: true, template, ultimaFalaPorChave: Object.fromEntries(falas) }
}

async function lerPlano({ banco }: Meios, raiz: string, regua: CobrancaAutomatica, dia: Dia): Promise<Rodada['plano']> {
  // Contacts by sector live in a collection of their own and are joined to the clients by id. A
  // client without a contacts document gets contatosPorSetor undefined.
  const contatos = mapaPorId(await banco.buscar<ContatosDoCliente>(`${raiz}/${COLECAO_DOS_CONTATOS}`))
  const clientes = await banco.buscar<Cliente>(`${raiz}/clientes`)
  const combinados = await banco.buscar<AcompanhamentoDaCobranca>(`${raiz}/faturas_cobranca`)
  return {
    etapas: regua.etapas,
    perfis: regua.perfis,
    hoje: dia,
    clientes: clientes.map(cliente => ({ ...cliente, contatosPorSetor: contatos.get(cliente.id)?.contatosPorSetor })),
    pausadas: faturasPausadas(combinados, dia),
    promessas: promessasDasFaturas(combinados),
  }
}

export default rotinaPorAmbiente({
  quando: '5 8 * * 1-6',
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const regua = (await banco.ler<{ cobrancaAutomatica?: CobrancaAutomatica }>(`${raiz}/config/dp`))
      ?.cobrancaAutomatica
    if (!regua?.ativo) return
    const modelo = regua.whatsappModelo?.nome.trim() ?? ''
    const whatsapp = await lerWhatsApp(meios, raiz, modelo)
    // The run stops only when neither channel can send. E-mail is checked just when WhatsApp is
    // unavailable; with WhatsApp connected the run goes on, and whatsapp enters the plan for the
    // choice of channels.
    if (!whatsapp.conectado && !(await temComoEnviar(meios, ambiente))) return
    const plano = { ...(await lerPlano(meios, raiz, regua, hoje())), whatsapp }
    const rodada = { meios, ambiente, raiz, plano, modelo, emissores: await lerEmissores(banco, raiz) }
    // Only issued invoices are candidates, which keeps the first plan from going through the
    // settled ones.
    const faturas = await banco.buscar<Fatura>(`${raiz}/faturas`, { filtros: [['status', '==', 'Emitida']] })
    // This plan serves only to pick ids. The loop awaits each message before the next, and cobrar
    // plans again with the fresh invoice, so one picked here may still end up not being sent.
    for (const { faturaId } of planoDaRegua({ ...plano, faturas }).enviar) {
      // Lida de novo: enquanto as cartas anteriores saíam, ela pode ter sido paga.
      const fatura = await banco.ler<Fatura>(`${raiz}/faturas/${faturaId}`)
      // An invoice deleted since the first read comes back empty and is skipped without a log
      // entry.
      const motivo = fatura && (await cobrar(rodada, 'faturas', fatura))
      if (motivo) meios.registro.error({ ambiente, faturaId, motivo }, 'A cobrança automática não saiu')
    }
    const grupos = await banco.buscar<CobrancaAgrupada>(`${raiz}/cobrancas_agrupadas`, {
      filtros: [['status', '==', 'ativa']],
    })
    // Groups need no log here: cobrarGrupo keeps the reason in avisoDaRegua on the group itself.
    for (const cobranca of grupos) if (cobranca.resumo?.estado !== 'paga') await cobrarGrupo(rodada, cobranca)
  },
})
