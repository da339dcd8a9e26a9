/*
 * Exercises the team's alarms, conversations and freelancer roster on a test server, with an HR
 * session, a guard session and a test push service. Client functions act through the cloud that
 * usarNuvem last selected, while banco prepares and inspects the data on the server. The tests
 * share that database and depend on their order: the second one starts from a message that the
 * first one sent.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import {
  mandarAlarme,
  mandarAviso,
  marcarLidas,
  responderACentral,
  TEXTO_DO_ALARME,
} from '@/comunicacao/recados/mandarMensagem'
import type { MensagemDeCampo } from '@/comunicacao/recados/tipos'
import type { AvisoDaEquipe } from '@/comunicacao/telefone/AlarmeDaCentral'
import { somarDias } from '@/data/calendario/dias'
import { hoje, paraISO } from '@/data/calendario/fuso'
import type { Lotacao } from '@/escalas/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { escalarFreelancer, formularioDoFreelancer, salvarFreelancer, tirarDaEscala } from '../freelancers/freelancer'

const push = await abrirPushDeTeste()
const { servidor, pagina: rh } = await entrarNoAmbienteDeTeste('RH', { variaveis: push.variaveis })
const { banco, gatilhos, rotinas, uids } = servidor
const guarda = await abrirPagina(servidor, 'Colaborador')
afterAll(() => Promise.all([guarda.fechar(), push.fechar()]))

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const NEGADO = { code: 'permission-denied' }
const ANA = uids.Colaborador
/**
 * The document id is the person's uid, so each person has one notice, and a later alarm or message
 * takes its place.
 */
const AVISO = `${RAIZ}/equipe_avisos/${ANA}`
const conversa = () => banco.buscar<MensagemDeCampo>(`${RAIZ}/mensagens`)
const lerAviso = async () => (await banco.ler<AvisoDaEquipe>(AVISO))!
/**
 * Goes through the guard's own connection, so the permission rules apply to these reads and
 * writes.
 */
const noGuarda = (caminho: string) => documentoPorCaminho(guarda.banco, `${RAIZ}/${caminho}`)

test('um alarme chama de novo a cada minuto, trinta vezes, até a pessoa dizer que leu', async () => {
  const telefone = push.novoNavegador()
  await banco.gravar(`${SESSOES}/aberta`, { uid: ANA })
  const assinatura = { usuarioUid: ANA, fcmToken: telefone.assinatura, fcmSessao: 'aberta' }
  await banco.gravar(`${RAIZ}/aparelhos/da-ana`, assinatura)
  // An older notice is already there with an extra field. The alarm has to replace it whole; a
  // merge would leave aparelhoId behind and fail the check below.
  await banco.gravar(AVISO, { texto: 'antigo', criadoEm: 'x', aparelhoId: 'outro' })

  // A text of nothing but spaces falls back to the standard alarm text.
  await mandarAlarme({ para: ANA, de: 'Rosa' }, '  ')
  // The push leaves from a trigger that follows the write, so the phone's list can be checked only
  // after the triggers finish.
  await gatilhos.esperar()
  expect(await lerAviso()).toMatchObject({ texto: TEXTO_DO_ALARME, de: 'Rosa', alarme: true, lidoEm: null })
  expect(await lerAviso()).not.toHaveProperty('aparelhoId')
  expect(await conversa()).toMatchObject([
    { threadUid: ANA, origem: 'central', texto: `🚨 ALARME: ${TEXTO_DO_ALARME}` },
  ])
  expect(telefone.avisos.at(-1)).toMatchObject({ texto: TEXTO_DO_ALARME })

  // Imitates a minute going by: criadoEm moves back 60 s, past the 30 s in which the routine
  // leaves an alarm alone. The time inside repeticao must move with it, because the count carries
  // on only while the two are equal; otherwise it would restart at 0 and never reach the limit.
  // The result tells whether the routine wrote a newer time.
  const passarUmMinuto = async () => {
    const haUmMinuto = paraISO(Date.now() - 60_000)
    const { repeticao } = (await banco.ler<{ repeticao?: { vezes: number } }>(AVISO))!
    await banco.atualizar(AVISO, {
      criadoEm: haUmMinuto,
      ...(repeticao && { repeticao: { ...repeticao, criadoEm: haUmMinuto } }),
    })
    await rotinas.rodar('repetirAlarmes', AMBIENTE_DE_TESTE)
    return (await lerAviso()).criadoEm > haUmMinuto
  }
  // These runs find counts of 0 to 29 and repeat the alarm; the one after them finds 30 and stops.
  for (let vez = 1; vez <= 30; vez++) expect(await passarUmMinuto()).toBe(true)
  expect(await passarUmMinuto()).toBe(false)

  // Outro alarme conta do começo, e o que se leu cala-se.
  await mandarAlarme({ para: ANA, de: 'Rosa' }, 'Volte já')
  expect(await passarUmMinuto()).toBe(true)
  await atualizarDocumento(noGuarda(`equipe_avisos/${ANA}`), { lidoEm: 'agora' })
  expect(await passarUmMinuto()).toBe(false)
  // A plain notice is unread too, but with alarme false the routine passes over it. The blank
  // sender becomes 'Central'.
  await mandarAviso({ para: ANA, de: '' }, 'Bom turno')
  expect(await lerAviso()).toMatchObject({ alarme: false, de: 'Central', lidoEm: null })
  expect(await passarUmMinuto()).toBe(false)
})

test('cada um lê e escreve a sua conversa, e ninguém muda o que se disse', async () => {
  const minha = (await conversa())[0]!
  await banco.gravar(`${RAIZ}/mensagens/alheia`, { ...minha, threadUid: 'outro' })
  // The read may reject or come back without data; both end as undefined below, and either one
  // counts as not seeing the message.
  const alheia = await lerDocumento(noGuarda('mensagens/alheia')).catch(() => null)
  expect(alheia?.data()).toBeUndefined()
  for (const proibido of [{ texto: 'outra coisa' }, { threadUid: 'outro' }])
    await expect(atualizarDocumento(noGuarda(`mensagens/${minha.id}`), proibido)).rejects.toMatchObject(NEGADO)
  // The first forgery speaks as the central in the guard's own conversation; the second speaks as
  // the guard in someone else's.
  for (const forjada of [{ origem: 'central' }, { origem: 'campo', threadUid: 'outro' }])
    await expect(gravarDocumento(noGuarda('mensagens/nova'), { ...minha, ...forjada })).rejects.toMatchObject(NEGADO)

  // The helpers take no session, so the active cloud is switched: the guard answers and marks as
  // read, then HR does its part. Without the switch back, the central's mark would be made as the
  // guard.
  usarNuvem(guarda.nuvem)
  await responderACentral(ANA, 'Ana', 'A caminho')
  await marcarLidas([minha], 'campo')
  usarNuvem(rh.nuvem)
  const resposta = (await conversa()).find(({ texto }) => texto === 'A caminho')!
  expect(resposta).toMatchObject({ origem: 'campo', lidaEm: null })
  await marcarLidas([resposta], 'central')
  // The copy in the other conversation and the central's later messages stay unread, so exactly
  // these two ids remain.
  const lidas = (await conversa()).filter(({ lidaEm }) => lidaEm).map(({ id }) => id)
  expect(lidas.toSorted()).toEqual([minha.id, resposta.id].toSorted())
})

test('o freelancer se cadastra e se escala; o empregado que cobre um posto continua empregado', async () => {
  const novo = { ...formularioDoFreelancer({}), nome: ' Bia Reis ', cpf: '529.982.247-25', empresaId: 'e1' }
  await salvarFreelancer(null, formularioDoFreelancer({}), novo)
  const fichas = await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`, { filtros: [['nome', '==', 'Bia Reis']] })
  const bia = fichas[0]!
  expect(bia).toMatchObject({ vinculo: 'Freelancer', status: 'Ativo', cargo: 'Ronda (freelancer)' })

  const lotacoes = () => banco.buscar<Lotacao>(`${RAIZ}/escalas`, { filtros: [['funcionarioId', '==', bia.id]] })
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Doca', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Torre', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/postos/p4`, { nome: 'Cais', status: 'Ativo' })
  const escalar = async (postoId: string, horaEntrada: string) => {
    // Both lists are read right before the call, so it decides from the roster as it stands.
    const lugar = { postoNome: postoId, lotacoes: await lotacoes(), escalas: await lotacoes() }
    return escalarFreelancer(bia, { postoId, horaEntrada, horaSaida: '07:00' }, lugar)
  }
  await escalar('p1', '19:00')
  await escalar('p2', '19:00')
  // The second call for p1 changes the hour of the assignment already there: the roster ends with
  // two entries, not three.
  expect(await escalar('p1', '20:00')).toBe('Bia escalado em p1 — já aparece na ronda daquele posto.')
  const horarios = (await lotacoes()).map(({ postoId, horaEntrada }) => `${postoId} ${horaEntrada}`)
  expect(horarios.toSorted()).toEqual(['p1 20:00', 'p2 19:00'])

  // Duas pessoas a escalam do que a tela lhes mostrava antes: não fica duas vezes no mesmo posto.
  const semNada = { postoNome: 'p1', lotacoes: [], escalas: [] }
  await escalarFreelancer(bia, { postoId: 'p1', horaEntrada: '21:00', horaSaida: '07:00' }, semNada)
  expect((await lotacoes()).filter(({ postoId }) => postoId === 'p1')).toMatchObject([{ horaEntrada: '21:00' }])

  // Nem que o façam no mesmo instante.
  await Promise.allSettled(['22:00', '23:00'].map(hora => escalar('p4', hora)))
  expect((await lotacoes()).filter(({ postoId }) => postoId === 'p4')).toHaveLength(1)

  // Tirada da escala, esta apaga-se; a que guarda dias de empregada só acaba.
  const em = async (postoId: string) => (await lotacoes()).find(lotacao => lotacao.postoId === postoId)
  await tirarDaEscala((await em('p4'))!, [])
  expect(await em('p4')).toBeUndefined()
  // The earlier shift exists only in the object passed in, and that is enough for the assignment
  // to be ended instead of deleted.
  const jornadasAnteriores = [{ ate: '2026-11-30', tipoJornada: '12x36' }]
  await tirarDaEscala({ ...(await em('p2'))!, jornadasAnteriores }, [])
  expect(await em('p2')).toMatchObject({ status: 'Inativo' })

  // De volta ao posto, os dias em que não esteve nele continuam fora.
  const [ha5, ontem] = [5, 1].map(dias => somarDias(hoje(), -dias))
  // Dates the exit five days back. If today were 2026-11-30, the gap recorded on return would run
  // from 2026-11-25 to 2026-11-29, the day before coming back.
  await banco.atualizar(`${RAIZ}/escalas/${(await em('p2'))!.id}`, { 'alteracaoDaEscala.encerradaEm': ha5 })
  await escalar('p2', '19:00')
  expect(await em('p2')).toMatchObject({ status: 'Ativo', encerradaEntre: [{ de: ha5, ate: ontem }] })

  // Ela é registrada pela empresa enquanto o telefone se corrige: a ficha não volta a ser de diária.
  await banco.atualizar(`${RAIZ}/funcionarios/${bia.id}`, { rg: '12.345', vinculo: 'CLT - Prazo Indeterminado' })
  const aoAbrir = formularioDoFreelancer(bia)
  // Here bia is still the record read before the update, as a form left open would hold it. Only
  // tel differs from aoAbrir, so the contract type and the rg written meanwhile must survive.
  await salvarFreelancer(bia, aoAbrir, { ...aoAbrir, tel: '(21) 99999-0000' })
  const depois = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${bia.id}`))!
  expect(depois).toMatchObject({ tel: '(21) 99999-0000', rg: '12.345', vinculo: 'CLT - Prazo Indeterminado' })
  // With the current record in hand, which now shows an employment contract, the same form is
  // refused.
  await expect(salvarFreelancer({ ...depois, id: bia.id }, aoAbrir, aoAbrir)).rejects.toThrow('empregada')

  await banco.gravar(`${RAIZ}/escalas/clt`, {
    funcionarioId: bia.id,
    postoId: 'p3',
    tipoJornada: '12x36',
    status: 'Ativo',
  })
  // An inactive freelancer assignment sits at the same post as the active 12x36 one; finding it
  // must not lead to it being revived.
  const deAntes = { funcionarioId: bia.id, postoId: 'p3', tipoJornada: 'Freelancer', status: 'Inativo' }
  await banco.gravar(`${RAIZ}/escalas/diaria`, deAntes)
  await expect(escalar('p3', '08:00')).rejects.toThrow('já é da equipe')
})
