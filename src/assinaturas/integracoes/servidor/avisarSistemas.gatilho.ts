/*
 * Turns a new history entry into stored deliveries, one for each active webhook that asked for
 * that event. Changes and deletions of entries are ignored, as are types without an `aviso`.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { TIPOS_DE_EVENTO } from '../../envelope/eventos'
import { caminhoDoEnvelope } from '../../servidor/caminhos'
import type { Envelope, EventoDoDocumento, EventoGuardado } from '../../tipos'
import { corpoDoAviso, ehDaApi } from './corpoDoAviso'
import { type EntregaGuardada, lugarDas, type WebhookGuardado } from './guardados'

const TIPOS: Readonly<Record<string, { rotulo: string; aviso?: EventoDoDocumento }>> = TIPOS_DE_EVENTO

/**
 * A stored type is just a string; hasOwn keeps one such as "constructor" from finding something
 * inherited by the object.
 */
const avisoDe = ({ tipo }: Pick<EventoGuardado, 'tipo'>): EventoDoDocumento | undefined =>
  Object.hasOwn(TIPOS, tipo) ? TIPOS[tipo]!.aviso : undefined

/** Põe na fila um aviso para cada endereço que o quer; é a fila que os manda. */
export default gatilho<EventoGuardado>({
  colecao: 'assinaturas_historico',
  quando: ({ antes, depois }) => !antes && !!depois && !!avisoDe(depois),
  async executar({ ambiente, id, depois }, { banco }) {
    const evento = depois && avisoDe(depois)
    if (!evento) return
    const webhooks = await banco.buscar<WebhookGuardado>(lugarDas(ambiente, 'webhooks'))
    const querem = webhooks.filter(({ ativo, eventos }) => ativo && eventos.includes(evento))
    // The document is read only when some webhook wants the event.
    const envelope = querem.length ? await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, depois.envelopeId)) : null
    if (!envelope) return
    for (const { id: webhookId, escopo } of querem) {
      if (escopo === 'api' && !ehDaApi(envelope)) continue
      // The id is built from the entry and the webhook: h1 and w1 give "h1-w1". A second run for
      // the same entry finds that path taken and leaves the delivery alone.
      const entregaId = `${id}-${webhookId}`
      const caminho = `${lugarDas(ambiente, 'entregas')}/${entregaId}`
      const agora = new Date().toISOString()
      // The text is fixed here, so a retry sends the same body.
      const corpo = JSON.stringify(corpoDoAviso(entregaId, evento, depois, envelope))
      await banco.transacao(async t => {
        if (await t.ler(caminho)) return
        t.criar(caminho, {
          webhookId,
          evento,
          corpo,
          criadaEm: agora,
          espera: true,
          chamadaEm: agora,
        } satisfies EntregaGuardada)
      })
    }
  },
})
