/*
 * Tries the sending of notices, and the saving of a device's address, against a test server and a
 * push service that records what each browser received. The tests share one database and each
 * leaves its devices there, so each sends to people of its own and the counts don't mix.
 */
import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { avisarNosTelefones } from './avisarNosTelefones'

const servico = await abrirPushDeTeste()
afterAll(() => servico.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: servico.variaveis })
const APARELHOS = `orgs/${AMBIENTE_DE_TESTE}/aparelhos`
const AVISO = { titulo: 'Troca de posto', texto: 'Vá à portaria 2 às 18h. Não é simulação ⚠️', tela: 'minha-escala' }

await servidor.banco.gravar(`${SESSOES}/aberta`, { uid: 'ana' })

/**
 * Saves a device fit to receive: linked to "ana", with an address and an open session. Each case
 * overrides just the field it is about, and uses the returned browser to set the status it answers
 * with or to read what reached it.
 */
async function telefone(id: string, dados: Partial<Aparelho>) {
  const navegador = servico.novoNavegador()
  await servidor.banco.gravar(`${APARELHOS}/${id}`, {
    usuarioUid: 'ana',
    fcmToken: navegador.assinatura,
    fcmSessao: 'aberta',
    ...dados,
  })
  return navegador
}
const tokenDe = async (id: string) => (await servidor.banco.ler<Aparelho>(`${APARELHOS}/${id}`))?.fcmToken

test('o aviso sai para os telefones em que a pessoa está, e o navegador que desfez a assinatura é esquecido', async () => {
  // An ending of "fechou" still receives; only "saiu" takes the device out.
  const daAna = await telefone('da-ana', { sessaoEncerradaPor: 'fechou' })
  const doBeto = await telefone('do-beto', { usuarioUid: 'beto' })
  // Each of these misses one condition: not blocked, not signed out, a session that still has its
  // record, and an owner among the people notified.
  const semEles = await Promise.all([
    telefone('bloqueado', { bloqueado: true }),
    telefone('de-quem-saiu', { sessaoEncerradaPor: 'saiu' }),
    telefone('perdido', { fcmSessao: 'encerrada' }),
    telefone('de-outra-pessoa', { usuarioUid: 'caio' }),
  ])
  const desfeito = await telefone('desfeito', {})
  // A 410 means the subscription is gone for good, so its address is erased from the device. The
  // 503 below may pass, so that address has to stay.
  desfeito.status = 410
  const ocupado = await telefone('ocupado', {})
  ocupado.status = 503
  // The same subscription under another host: it must neither add to the count nor bring a second
  // notice to the first phone.
  await telefone('de-dentro', { fcmToken: daAna.assinatura.replace('127.0.0.1', '127.0.0.2') })
  await telefone('estragado', { fcmToken: 'f:APA91' })

  // "ana" is given twice but notified once, as repeated uids are dropped. Only "da-ana" and
  // "do-beto" get through, hence 2.
  expect(await avisarNosTelefones(servidor, AMBIENTE_DE_TESTE, ['ana', 'beto', 'ana'], AVISO)).toBe(2)
  expect([daAna.avisos, doBeto.avisos]).toEqual([[AVISO], [AVISO]])
  expect(daAna.remetente).toBe(servidor.push.chavePublica)
  expect(semEles.flatMap(({ avisos }) => avisos)).toEqual([])
  expect(await tokenDe('desfeito')).toBeNull()
  expect(await tokenDe('ocupado')).toBe(ocupado.assinatura)
})

test('o telefone de uma conta bloqueada, que continua com ela por ter o que entregar, já não ouve os avisos', async () => {
  const navegador = await telefone('de-quem-se-foi', { usuarioUid: 'eva' })
  const avisar = () => avisarNosTelefones(servidor, AMBIENTE_DE_TESTE, ['eva'], AVISO)
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/eva`, { nome: 'Eva', ativo: true })
  expect(await avisar()).toBe(1)
  // Only the account changes. The device keeps its address and session, so the 0 that follows
  // comes from ativo being false.
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/eva`, { ativo: false })
  expect(await avisar()).toBe(0)
  expect(navegador.avisos).toHaveLength(1)
})

test('um texto comprido chega cortado, e não recusado', async () => {
  const navegador = await telefone('do-texto', { usuarioUid: 'dora' })
  // Each of these characters takes three bytes in UTF-8, so the text goes from 15,000 bytes to
  // 3,000. The cut counts characters and leaves none broken.
  await avisarNosTelefones(servidor, AMBIENTE_DE_TESTE, ['dora'], { ...AVISO, texto: '報'.repeat(5_000) })
  expect(navegador.avisos).toMatchObject([{ texto: '報'.repeat(1_000) }])
})

test('cada um só liga os avisos no aparelho em que está, e ninguém lê por onde eles chegam', async () => {
  const admin = await entrarComo(servidor, 'Admin')
  const guardarPush = noServidor<typeof import('./guardarPush.funcao')>('guardarPush', admin)
  await telefone('meu', { usuarioUid: servidor.uids.Admin, modelo: 'Moto G' })
  await telefone('alheio', {})
  const novo = servico.novoNavegador()
  await guardarPush({ aparelhoId: 'meu', endereco: novo.assinatura })
  // "alheio" belongs to "ana", the default owner, so a session of Admin can't put its own address
  // there.
  const noAlheio = guardarPush({ aparelhoId: 'alheio', endereco: novo.assinatura })
  await expect(noAlheio).rejects.toMatchObject({ code: 'permission-denied' })

  const lido = (await lerDocumento(documentoPorCaminho(admin.banco, APARELHOS, 'meu'))).data()
  expect(lido).toMatchObject({ modelo: 'Moto G' })
  // The modelo found above shows that the document was read, so the address is absent because it
  // is withheld, not because the reading failed.
  expect(lido).not.toHaveProperty('fcmToken')
  expect(await avisarNosTelefones(servidor, AMBIENTE_DE_TESTE, [servidor.uids.Admin], AVISO)).toBe(1)
  // "meu" was first saved with another browser's address; the notice arriving here shows that
  // guardarPush replaced it.
  expect(novo.avisos).toEqual([AVISO])
  await admin.fechar()
})
