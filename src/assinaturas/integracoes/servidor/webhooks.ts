/*
 * Keeps the webhook addresses of one environment: lists them, saves them, sends a test and deletes
 * them. The record goes to the database and its secret to the vault, and the vault calls receive
 * the same transaction `t`, so that an address and its secret are created and removed together.
 * Testing takes the signed sending path of mandarAviso and hands its result straight back.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { AcoesDasIntegracoes, Webhook } from '../../contratos'
import { enderecoDeWebhookValido } from '../../envelope/provas'
import type { CorpoDoAviso } from './corpoDoAviso'
import { type EntregaGuardada, lugarDas, nomeDoSegredo, type WebhookGuardado } from './guardados'
import { mandarAviso } from './mandarAviso'

const MAXIMO_DE_WEBHOOKS = 20
const LETRAS_DO_SEGREDO = 40

const caminhoDo = (ambiente: string, id: string) => `${lugarDas(ambiente, 'webhooks')}/${id}` as const
/**
 * Builds the error without throwing it; the callers write `throw naoExiste()`.
 */
const naoExiste = () => recusa('Este endereço já foi apagado. Atualize a página.')

export async function listarWebhooks({ banco }: Meios, ambiente: string): Promise<Webhook[]> {
  const webhooks = await banco.buscar<WebhookGuardado>(lugarDas(ambiente, 'webhooks'))
  // Both dates are ISO strings from toISOString, so comparing them as text follows time: oldest
  // first. The map leaves out criadoEm and the failure count, and a pause that has already ended
  // comes out as null.
  return webhooks
    .sort((a, b) => a.criadoEm.localeCompare(b.criadoEm))
    .map(({ id, url, eventos, ativo, escopo, pausadoAte, ultimaEntrega }) => ({
      id,
      url,
      eventos,
      ativo,
      escopo,
      pausadoAte: pausadoAte && pausadoAte > new Date().toISOString() ? pausadoAte : null,
      ultimaEntrega: ultimaEntrega ?? null,
    }))
}

/** O segredo nasce com o endereço, e só então se mostra. */
export function salvarWebhook(
  { banco, cofre }: Meios,
  ambiente: string,
  { id, ...dados }: AcoesDasIntegracoes['salvarWebhook']['pede'],
): Promise<AcoesDasIntegracoes['salvarWebhook']['responde']> {
  const url = dados.url.trim()
  recusarSe(
    !enderecoDeWebhookValido(url) &&
      'O endereço tem de começar com "https://" e ser de um servidor da internet, sem usuário nem senha.',
  )
  recusarSe(!dados.eventos.length && 'Escolha ao menos um acontecimento.')
  // Quem mexe no endereço quer saber já se o problema passou.
  const mudou = { ...dados, url, eventos: [...new Set(dados.eventos)], falhas: 0, pausadoAte: null }
  // An id means an edit, no id means a new address. Both paths write `mudou`, so an edit also
  // resets the failures and lifts the pause.
  return banco.transacao(async t => {
    if (id) {
      // An edit that arrives after the deletion is refused here instead of reaching a record that
      // is gone.
      if (!(await t.ler(caminhoDo(ambiente, id)))) throw naoExiste()
      t.atualizar(caminhoDo(ambiente, id), mudou)
      // No secret in this answer: the edit keeps the one made at creation.
      return { id }
    }
    // Counted inside the transaction that creates the record. With 19 stored the new one becomes
    // the 20th; with 20 it is refused.
    const quantos = (await t.buscar(lugarDas(ambiente, 'webhooks'))).length
    recusarSe(quantos >= MAXIMO_DE_WEBHOOKS && `São no máximo ${MAXIMO_DE_WEBHOOKS} endereços. Apague um antes.`)
    const novo = novoId()
    const segredo = novoId(LETRAS_DO_SEGREDO)
    // Stored under the name derived from the new id, the same name mandarAviso reads when it
    // signs.
    await cofre.guardar(ambiente, nomeDoSegredo(novo), segredo, t)
    t.criar(caminhoDo(ambiente, novo), {
      ...mudou,
      criadoEm: new Date().toISOString(),
      ultimaEntrega: null,
    } satisfies WebhookGuardado)
    return { id: novo, segredo }
  })
}

export async function testarWebhook(
  meios: Meios,
  ambiente: string,
  id: string,
): Promise<AcoesDasIntegracoes['testarWebhook']['responde']> {
  const webhook = await meios.banco.ler<WebhookGuardado>(caminhoDo(ambiente, id))
  if (!webhook) throw naoExiste()
  // Neither ativo nor pausadoAte is looked at, so a paused address can be tested too. The result
  // is returned without being written to the record.
  const corpo: CorpoDoAviso = { id: `teste-${novoId()}`, evento: 'teste', em: new Date().toISOString() }
  return mandarAviso(meios, ambiente, webhook, JSON.stringify(corpo))
}

export async function apagarWebhook({ banco, cofre }: Meios, ambiente: string, id: string): Promise<{ ok: true }> {
  await banco.transacao(async t => {
    // Deliveries still waiting for this address go away with it; those no longer waiting stay
    // stored.
    const esperam = await t.buscar<EntregaGuardada>(lugarDas(ambiente, 'entregas'), {
      filtros: [
        ['webhookId', '==', id],
        ['espera', '==', true],
      ],
    })
    for (const entrega of esperam) t.apagar(`${lugarDas(ambiente, 'entregas')}/${entrega.id}`)
    t.apagar(caminhoDo(ambiente, id))
    await cofre.apagar(ambiente, nomeDoSegredo(id), t)
  })
  return { ok: true }
}
