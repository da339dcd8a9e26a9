/*
 * Moves a contract from one client to another and checks that a clock serving all posts of the old
 * client still serves the same ones. Only the contract is updated: the triggers carry the change
 * to its posts and from there to the clock, so the test waits for them before comparing the posts
 * attended before and after.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Posto } from '@/escalas/tipos'
import { postosAtendidos } from '../../bater/postosDoRelogio'
import type { DispositivoPareado } from '../../tipos'

const servidor = await abrirServidorDosTestes()
const { banco, gatilhos, rotinas } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ESTE_MES = `${hoje().slice(0, 7)}-01`
const MES_QUE_VEM = `${proximaCompetencia(hoje().slice(0, 7))}-01`

// The change counts from today, from the first of this month, from always (a correction) or from
// the first of next month. The first column goes into the ids, which keeps the cases apart on the
// shared server.
test.each([
  ['hoje', hoje()],
  ['dito-tarde', ESTE_MES],
  ['corrigido', SEMPRE],
  ['no-mes-que-vem', MES_QUE_VEM],
])('o contrato que passa a outro cliente (%s) não tira a equipe do relógio do posto', async (vez, valeDesde) => {
  const [bosque, aurora] = ['bosque', 'aurora'].map(nome => `${nome}-${vez}`) as [string, string]
  const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
  await guardar(`contratos/${bosque}`, { clienteId: bosque, status: 'Ativo' })
  await guardar(`contratos/outro-${bosque}`, { clienteId: bosque, status: 'Ativo' })
  for (const posto of ['portaria', 'garagem'])
    await guardar(`postos/${posto}-${vez}`, { clienteId: bosque, contratoId: bosque })
  // Under another contract, so it stays with the old client. The clock must end up with posts of
  // both clients.
  await guardar(`postos/jardim-${vez}`, { clienteId: bosque, contratoId: `outro-${bosque}` })
  await guardar(`postos/torre-${vez}`, { clienteId: aurora })
  await guardar(`dispositivos/${bosque}`, { clienteId: bosque, ativo: true, postoId: null, postosIds: [] })
  await guardar(`dispositivos/jardim-${vez}`, { clienteId: bosque, ativo: true, postosIds: ['jardim'] })
  const atendidos = async () => {
    const aparelho = await banco.ler<DispositivoPareado>(`${RAIZ}/dispositivos/${bosque}`)
    const postos = await banco.buscar<Posto>(`${RAIZ}/postos`)
    return postosAtendidos({ aparelho, postos }).sort()
  }
  const antes = await atendidos()
  // Portaria, garagem and jardim; torre belongs to the other client.
  expect(antes).toHaveLength(3)

  await banco.atualizar(`${RAIZ}/contratos/${bosque}`, { clienteId: aurora, valeDesde })
  await gatilhos.esperar()
  // A change dated ahead doesn't reach the posts by itself: the routine has to run as if at noon
  // on that day.
  if (valeDesde === MES_QUE_VEM)
    await rotinas.rodar('postosDoContrato', AMBIENTE_DE_TESTE, new Date(`${MES_QUE_VEM}T12:00:00-03:00`))
  await gatilhos.esperar()
  const portaria = await banco.ler<Posto>(`${RAIZ}/postos/portaria-${vez}`)
  expect(portaria?.clienteId).toBe(aurora)
  expect(await atendidos()).toEqual(antes)
  // This clock already names its post, so the trigger passes it over.
  expect(await banco.ler(`${RAIZ}/dispositivos/jardim-${vez}`)).toMatchObject({ postosIds: ['jardim'] })
})
