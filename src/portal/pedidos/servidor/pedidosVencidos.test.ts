/*
 * Runs the overdue routine on chosen days against a test mail server, and checks who gets the
 * notice and how often. Both tests start from the same order, due on Thursday 5 March.
 */
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { PedidoDoPortal } from '../tipos'

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
const { banco, rotinas, emailDe, uids } = servidor

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * RH is responsible for it, and so must not be the one who is warned.
 */
const PEDIDO = {
  funcionarioId: 'ana',
  funcionarioNome: 'Ana Prado',
  tipo: 'duvida',
  estado: 'em_analise',
  aberto: true,
  dados: { assunto: 'ferias', texto: 'Posso dividir as férias?' },
  protocolo: '260302-1',
  prazoEm: '2026-03-05',
  responsavelUid: uids.RH,
  linha: [],
  anexos: [],
}

test('o pedido esquecido sobe uma vez só, a quem responde e não cuida dele', async () => {
  const caminho = `${RAIZ}/portal_pedidos/260302-1`
  await banco.gravar(caminho, PEDIDO)
  // Friday 6 is still within the grace day, Monday 9 sends, and the two days after find the step
  // already recorded.
  for (const dia of ['2026-03-06', '2026-03-09', '2026-03-10', '2026-03-11'])
    await rotinas.rodar('pedidosVencidos', AMBIENTE_DE_TESTE, new Date(`${dia}T11:00:00Z`))
  expect(smtp.cartas).toMatchObject([{ assunto: 'Pedido sem resposta desde 05/03/2026: Dúvida' }])
  expect(smtp.cartas[0]!.texto).toContain('Ana Prado espera uma resposta')
  expect(JSON.stringify(smtp.cartas[0])).not.toContain(emailDe('RH'))
  const { linha } = (await banco.ler<PedidoDoPortal>(caminho))!
  expect(linha).toMatchObject([{ evento: 'prazo', lado: 'sistema', em: '2026-03-09T11:00:00.000Z' }])
})

test('onde se escolheu quem decide, só sobe aos administradores, também se o escolhido já se foi embora', async () => {
  await banco.gravar(`${RAIZ}/config/portal_pedidos`, { tipos: { duvida: { decidem: [uids.RH] } } })
  // Operacional may now answer orders but isn't among the chosen deciders, so it must stay out
  // until the configuration is erased.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, {
    permissoes: { acoes: { portalPedidosResponder: true } },
  })
  const subir = async (id: string, responsavelUid: string | null) => {
    await banco.gravar(`${RAIZ}/portal_pedidos/${id}`, { ...PEDIDO, protocolo: id, responsavelUid })
    // Emptied so that each call returns only its own recipients; the new id on each call also
    // gives the notice a new key.
    smtp.cartas = []
    await rotinas.rodar('pedidosVencidos', AMBIENTE_DE_TESTE, new Date('2026-03-09T11:00:00Z'))
    return smtp.cartas.flatMap(({ para }) => para)
  }
  expect(await subir('260302-2', uids.RH!)).toEqual([emailDe('Admin')])
  // The configuration still names RH, now inactive, and that must not open the decision to
  // everyone else.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { ativo: false })
  expect(await subir('260302-3', null)).toEqual([emailDe('Admin')])
  await banco.apagar(`${RAIZ}/config/portal_pedidos`)
  expect(await subir('260302-4', null)).toContain(emailDe('Operacional'))
})
