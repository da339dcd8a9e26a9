/*
 * Exercises messages and alarms against a test server with three signed-in pages: the central, a
 * Colaborador and a Financeiro. `usarNuvem` picks the page that the next client calls act as,
 * while `banco` reads and seeds on the server side. The tests share one database and depend on
 * their order: the second finds the summary that the first created, and the third counts a single
 * unread message because the first had the earlier ones marked as read.
 */
import { colecaoPorCaminho, consulta, lerConsulta, onde } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { AMBIENTE_DE_TESTE, outroInstante } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { paraISO } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { AvisoDaEquipe } from '../../telefone/AlarmeDaCentral'
import { marcarAvisoLido } from '../../telefone/marcarAvisoLido'
import { mandarAlarme, mandarAviso, marcarLidas, responderACentral, responderAPessoa } from '../mandarMensagem'
import type { ConversaComACentral, MensagemDeCampo } from '../tipos'

const push = await abrirPushDeTeste()
const { servidor, pagina: central } = await entrarNoAmbienteDeTeste('Operacional', { variaveis: push.variaveis })
const { banco, gatilhos, rotinas, uids } = servidor
const guarda = await abrirPagina(servidor, 'Colaborador')
const financeiro = await abrirPagina(servidor, 'Financeiro')
afterAll(() => Promise.all([guarda.fechar(), financeiro.fechar(), push.fechar()]))

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ANA = uids.Colaborador
/**
 * The summary is written by a trigger after the message itself, so the triggers must finish before
 * it is read.
 */
const resumo = async () => {
  await gatilhos.esperar()
  return banco.ler<ConversaComACentral>(`${RAIZ}/mensagens_conversas/${ANA}`)
}
const mensagens = () => banco.buscar<MensagemDeCampo>(`${RAIZ}/mensagens`)

test('a central vê de cada conversa a última fala e o que falta ler, e a resposta chama o telefone uma vez', async () => {
  const telefone = push.novoNavegador()
  await banco.gravar(`${SESSOES}/aberta`, { uid: ANA })
  // The device points to the session stored just above through `fcmSessao`.
  const assinatura = { usuarioUid: ANA, fcmToken: telefone.assinatura, fcmSessao: 'aberta' }
  await banco.gravar(`${RAIZ}/aparelhos/da-ana`, assinatura)

  usarNuvem(guarda.nuvem)
  await responderACentral(ANA, 'Ana', 'Cheguei')
  await responderACentral(ANA, 'Ana', 'Está tudo certo')
  // The name is the profile's 'Colaborador', which the trigger prefers to the 'Ana' given by the
  // author.
  expect(await resumo()).toMatchObject({
    nome: 'Colaborador',
    ultimoTexto: 'Está tudo certo',
    ultimaOrigem: 'campo',
    porLer: { central: 2, campo: 0 },
  })
  // Two messages from the field and no push: the phone trigger only accepts origin 'central'.
  expect(telefone.avisos).toHaveLength(0)

  usarNuvem(central.nuvem)
  // Marking as the central takes its count from 2 to 0; the reply that follows gives the field its
  // 1.
  await marcarLidas(await mensagens(), 'central')
  await responderAPessoa(ANA, 'Marta', 'Bom turno')
  expect(await resumo()).toMatchObject({ ultimoTexto: 'Bom turno', porLer: { central: 0, campo: 1 } })
  expect(telefone.avisos).toMatchObject([{ titulo: 'Central: Marta', texto: 'Bom turno', tela: 'mensagens' }])
  // O aviso que toma a tela já chama por si.
  await mandarAviso({ para: ANA, de: 'Marta' }, 'Leia')
  await gatilhos.esperar()
  // The whole list is compared, so a second push for 'Leia' would fail here.
  expect(telefone.avisos.map(({ texto }) => texto)).toEqual(['Bom turno', 'Leia'])
})

test('uma conversa só a leem a pessoa e a central', async () => {
  await banco.gravar(`${RAIZ}/mensagens_conversas/outro`, { threadUid: 'outro' })
  // Queries with the permissions of the given page. Without `deQuem` there is no filter, and the
  // query asks for the whole collection.
  const ver = async (pagina: typeof guarda, deQuem?: string) => {
    const conversas = colecaoPorCaminho(pagina.banco, `${RAIZ}/mensagens_conversas`)
    const achadas = await lerConsulta(consulta(conversas, ...(deQuem ? [onde('threadUid', '==', deQuem)] : [])))
    return achadas.docs.map(({ id }) => id).sort()
  }
  const RECUSADA = { code: 'permission-denied' }
  expect(await ver(central)).toEqual([ANA, 'outro'].sort())
  expect(await ver(guarda, ANA)).toEqual([ANA])
  // Ana is refused the unfiltered list although one conversation in it is hers: her query has to
  // name her own uid.
  for (const [pagina, deQuem] of [[guarda], [guarda, 'outro'], [financeiro], [financeiro, ANA]] as const)
    await expect(ver(pagina, deQuem)).rejects.toMatchObject(RECUSADA)
})

test('sem sinal, o que se escreve na rua espera no aparelho e chega uma vez', async () => {
  usarNuvem(guarda.nuvem)
  guarda.semRede()
  // Started offline and awaited only after the network returns, so the write has to wait on the
  // device first.
  const escrita = responderACentral(ANA, 'Ana', 'Sem sinal aqui')
  guarda.voltarRede()
  await escrita
  expect((await mensagens()).filter(({ texto }) => texto === 'Sem sinal aqui')).toHaveLength(1)
  expect(await resumo()).toMatchObject({ ultimoTexto: 'Sem sinal aqui', porLer: { central: 1 } })
})

test('o alarme que chega enquanto se lê o de antes, também sem sinal, continua por ler', async () => {
  const aviso = async () => (await banco.ler<AvisoDaEquipe>(`${RAIZ}/equipe_avisos/${ANA}`))!
  const alarmar = (texto: string) => {
    usarNuvem(central.nuvem)
    return mandarAlarme({ para: ANA, de: 'Marta' }, texto)
  }
  await alarmar('Ligue para a central')
  // Keeps the first alarm as it was seen. The second one lands on the same document, and the
  // delayed reading of `visto` must not mark it as read.
  const visto = await aviso()
  usarNuvem(guarda.nuvem)
  guarda.semRede()
  const leitura = marcarAvisoLido(visto)
  await outroInstante()
  await alarmar('Saia do prédio')
  guarda.voltarRede()
  await leitura
  expect(await aviso()).toMatchObject({ texto: 'Saia do prédio', lidoEm: null })

  // O mesmo, que entretanto tocou outra vez, está lido.
  const criadoEm = paraISO(Date.now() - 60_000)
  // Sets the creation time 60 000 ms, one minute, back, so that the check after the routine can
  // show it was renewed.
  await banco.atualizar(`${RAIZ}/equipe_avisos/${ANA}`, { criadoEm })
  await rotinas.rodar('repetirAlarmes', AMBIENTE_DE_TESTE)
  expect((await aviso()).criadoEm > criadoEm).toBe(true)
  usarNuvem(guarda.nuvem)
  // Passes the creation time from before the repetition, which no longer matches the stored one,
  // and the reading must still count.
  await marcarAvisoLido({ id: ANA, criadoEm })
  expect(await aviso()).toMatchObject({ lidoEm: expect.any(String) })
  expect(await aviso()).not.toHaveProperty('leuODe')
})
