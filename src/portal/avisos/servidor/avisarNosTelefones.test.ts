/*
 * Exercises the sending of push notices against a test push service and a test server, both real
 * enough to receive what is sent. `telefone` registers a device backed by a new fake browser, and
 * the tests then look at what that browser received or at what remains in the device record. The
 * server and its data are shared by the three tests, so device ids and users are chosen not to get
 * in each other's way.
 */
import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { avisarNosTelefones } from './avisarNosTelefones'

/**
 * Must be up before the server, which is opened with the variables this service provides.
 */
const servico = await abrirPushDeTeste()
afterAll(() => servico.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: servico.variaveis })
const APARELHOS = `orgs/${AMBIENTE_DE_TESTE}/aparelhos`
/**
 * Accents and an emoji are there on purpose of the comparison below: the text has to arrive whole,
 * not just its plain letters.
 */
const AVISO = { titulo: 'Troca de posto', texto: 'Vá à portaria 2 às 18h. Não é simulação ⚠️', tela: 'minha-escala' }

/**
 * Registers a device that belongs to 'ana' and holds a working subscription unless `dados` says
 * otherwise; being spread last, `dados` can replace even the token. The browser is returned so
 * that a test can set the `status` it answers with and read its `avisos`.
 */
async function telefone(id: string, dados: Partial<Aparelho>) {
  const navegador = servico.novoNavegador()
  await servidor.banco.gravar(`${APARELHOS}/${id}`, {
    usuarioUid: 'ana',
    fcmToken: navegador.assinatura,
    ...dados,
  })
  return navegador
}
/**
 * Reads with the server's own access, which sees the token. A missing record would give undefined,
 * not null.
 */
const tokenDe = async (id: string) => (await servidor.banco.ler<Aparelho>(`${APARELHOS}/${id}`))?.fcmToken

test('o aviso sai para os telefones em que a pessoa está, e o navegador que desfez a assinatura é esquecido', async () => {
  // A session that ended with 'fechou' still gets notices; the one that ended with 'saiu', below,
  // does not.
  const daAna = await telefone('da-ana', { sessaoEncerradaPor: 'fechou' })
  const doBeto = await telefone('do-beto', { usuarioUid: 'beto' })
  // Three reasons to be left out: the device is blocked, its user signed out, or it belongs to
  // someone not addressed.
  const semEles = await Promise.all([
    telefone('bloqueado', { bloqueado: true }),
    telefone('de-quem-saiu', { sessaoEncerradaPor: 'saiu' }),
    telefone('de-outra-pessoa', { usuarioUid: 'caio' }),
  ])
  const desfeito = await telefone('desfeito', {})
  // 410 is HTTP's "Gone": the subscription will not come back, so its token is dropped.
  desfeito.status = 410
  const ocupado = await telefone('ocupado', {})
  // 503 is a passing failure: this send is not counted, but the token must stay for the next one.
  ocupado.status = 503
  // The same subscription on another host. It belongs to 'ana' and yet must not add to the count.
  await telefone('de-dentro', { fcmToken: daAna.assinatura.replace('127.0.0.1', '127.0.0.2') })
  // Not a subscription at all: one bad record must not stop the notices to the other devices.
  await telefone('estragado', { fcmToken: 'f:APA91' })

  // 'ana' is named twice, yet her phone gets a single notice. The 2 are 'da-ana' and 'do-beto';
  // the other devices tried for her add nothing.
  expect(await avisarNosTelefones(servidor, AMBIENTE_DE_TESTE, ['ana', 'beto', 'ana'], AVISO)).toBe(2)
  expect([daAna.avisos, doBeto.avisos]).toEqual([[AVISO], [AVISO]])
  expect(daAna.remetente).toBe(servidor.push.chavePublica)
  expect(semEles.flatMap(({ avisos }) => avisos)).toEqual([])
  // Null rather than undefined shows that the record is still there and just its token was
  // cleared.
  expect(await tokenDe('desfeito')).toBeNull()
  expect(await tokenDe('ocupado')).toBe(ocupado.assinatura)
})

test('um texto comprido chega cortado, e não recusado', async () => {
  // A user of her own, so that the devices left by the test above are not reached.
  const navegador = await telefone('do-texto', { usuarioUid: 'dora' })
  // The character takes three bytes in UTF-8, so the text goes in with 15 000 bytes and comes out,
  // cut to 1 000 characters, with 3 000.
  await avisarNosTelefones(servidor, AMBIENTE_DE_TESTE, ['dora'], { ...AVISO, texto: '報'.repeat(5_000) })
  expect(navegador.avisos).toMatchObject([{ texto: '報'.repeat(1_000) }])
})

test('o endereço do telefone não se lê pela página, nem pela da central', async () => {
  await telefone('secreto', { modelo: 'Moto G' })
  const admin = await entrarComo(servidor, 'Admin')
  // Read through the client library as a signed-in admin, since `servidor.banco` would show the
  // token and prove nothing.
  const lido = (await lerDocumento(documentoPorCaminho(admin.banco, APARELHOS, 'secreto'))).data()
  // Finding the model first proves that the record was really read, so the missing token below is
  // not just an empty answer.
  expect(lido).toMatchObject({ modelo: 'Moto G' })
  expect(lido).not.toHaveProperty('fcmToken')
  await admin.fechar()
})
