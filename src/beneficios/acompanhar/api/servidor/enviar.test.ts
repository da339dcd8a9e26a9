/*
 * Exercises the send from settings to outcome against one shared test server, with fake connectors
 * in place of a provider. The tests run in order on the same company and settings, so each ajustar
 * call changes what the following sends see. The first test covers homologação, production and
 * concurrent clicks; the second covers a lost answer and its release by an Admin.
 */
import { atualizarDocumento, bancoDeDados, documentoPorCaminho } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { adminQueCompra } from '../../../pagar/servidor/paraTestes'
import { beneficioApiAjustar, beneficioApiEnviar } from '../funcoes'
import { AJUSTES_DA_API, type AmbienteDaApi, ENVIOS, LIMITE_DO_ENVIO_MS, provedorDaApi } from '../podeEnviarPelaApi'
import { type Conector, caminhoDoEnvio, enviarPelaApi } from './enviar'

const { servidor, empresaId, comprar, ler } = await adminQueCompra()
const { banco, cofre } = servidor
const admin = await servidor.pessoas.obter(await servidor.contas.conferirToken((await servidor.entrar('Admin')).token))
admin.soltar()
const { ator } = admin
const DE_NOVO = { confirmouQueNaoSubiu: true, motivoConfirmacao: 'Olhei no portal, não está lá' }
/**
 * Accepts only when the stored credential reaches it intact, so a 'criado' result also proves the
 * trip through the cofre.
 */
const aceita: Conector = async ({ credencial }) =>
  credencial === 'segredo' ? { codigo: 'G1' } : { recusa: 'credencial' }
/**
 * Calls enviarPelaApi directly so that the connector can be swapped and the provider looked up
 * with true, which the published function does not do for this environment.
 */
const enviar = (pedidoId: string, conector = aceita, resto = {}) =>
  enviarPelaApi({ banco, cofre, ator }, { pedidoId, ...resto }, { provedorDe: id => provedorDaApi(id, true), conector })
/**
 * resto is spread last, so a test can override ligado or add a credencial; without one, the
 * credential already stored stays.
 */
const ajustar = (ambiente: AmbienteDaApi, resto = {}) =>
  beneficioApiAjustar({ acao: 'ajustar', empresaId, fornecedora: 'flash', ligado: true, ambiente, ...resto })

test('o teste em homologação não marca nada; em produção compra uma vez só, mesmo com dois cliques', async () => {
  const id = await comprar('2026-06', 'VR')
  await expect(enviar(id)).rejects.toThrow('falta a credencial')
  await ajustar('homologacao', { credencial: 'segredo', ligado: false })
  await expect(enviar(id)).rejects.toThrow('DESLIGADO')
  await ajustar('homologacao')
  await expect(beneficioApiEnviar({ pedidoId: id })).rejects.toThrow('ainda não envia')
  expect(await enviar(id)).toMatchObject({ resultado: 'criado', marcadoEnviado: false })
  // Even with the confirmation, a second send in the same homologação environment is refused; the
  // switch to production below is what opens the way again.
  await expect(enviar(id, aceita, DE_NOVO)).rejects.toThrow('pela API (homologação)')
  await ajustar('producao')
  // Whichever click reserves first leaves 'enviando' behind, and the other is refused on reading
  // it. The statuses are sorted because either may win.
  const cliques = await Promise.allSettled([enviar(id, aceita, DE_NOVO), enviar(id, aceita, DE_NOVO)])
  expect(cliques.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  expect(await ler(id)).toMatchObject({ estado: 'enviado', envio: { numeroOperadora: 'G1' } })
  for (const colecao of [AJUSTES_DA_API, ENVIOS, 'logs'])
    expect(JSON.stringify(await banco.buscar(`orgs/${AMBIENTE_DE_TESTE}/${colecao}`))).not.toContain('segredo')
})

test('sem resposta fica incerto, e só o Admin libera outra tentativa', async () => {
  await ajustar('producao', { credencial: 'segredo' })
  const pedidoId = await comprar('2026-07', 'VR')
  const liberar = () => beneficioApiAjustar({ acao: 'liberar', pedidoId, motivo: 'Conferi no portal' })
  expect((await enviar(pedidoId, () => Promise.reject(new Error('caiu')))).resultado).toBe('incerto')
  await expect(enviar(pedidoId, aceita, DE_NOVO)).rejects.toThrow('INCERTO')

  // Puts the attempt back to 'enviando' with a recent em: a send that may still be running cannot
  // be released.
  await banco.atualizar(caminhoDoEnvio(AMBIENTE_DE_TESTE, pedidoId), { estado: 'enviando' })
  await expect(liberar()).rejects.toThrow('Só se libera')
  // Moves em back by exactly the limit, the first moment at which the same 'enviando' has to count
  // as uncertain.
  const em = new Date(Date.now() - LIMITE_DO_ENVIO_MS).toISOString()
  await banco.atualizar(caminhoDoEnvio(AMBIENTE_DE_TESTE, pedidoId), { em })
  await entrarNoTeste(servidor, 'RH')
  const envio = documentoPorCaminho(bancoDeDados, 'orgs', AMBIENTE_DE_TESTE, ENVIOS, pedidoId)
  // RH is denied both ways: through the function and by writing to the document directly from the
  // client.
  for (const tentar of [liberar, () => atualizarDocumento(envio, { estado: 'falhou' })])
    await expect(tentar()).rejects.toMatchObject({ code: 'permission-denied' })
  await entrarNoTeste(servidor, 'Admin')
  await liberar()
  // Releasing does not waive the confirmation: the earlier attempt is still on record, so the
  // plain send fails and DE_NOVO passes.
  await expect(enviar(pedidoId)).rejects.toThrow('Já houve uma tentativa')
  expect((await enviar(pedidoId, aceita, DE_NOVO)).marcadoEnviado).toBe(true)
})
