import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { mesAnterior, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ESTE_MES = `${hoje().slice(0, 7)}-01`
const MES_QUE_VEM = `${proximaCompetencia(hoje().slice(0, 7))}-01`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)

const passar = async (clienteId: string, valeDesde: string) => {
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId, valeDesde })
  await servidor.gatilhos.esperar()
}
/** De quem o cadastro diz que é cada posto, e de quem diz que era no dia. */
async function donos(dia = hoje()) {
  const postos = await banco.buscar<Posto>(`${RAIZ}/postos`)
  return Object.fromEntries(postos.map(posto => [posto.id, `${posto.clienteId} ${naData(posto, dia).clienteId}`]))
}

beforeEach(async () => {
  for (const colecao of ['contratos', 'postos'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  const enderecos = ['livre', 'dos-dois'].map(postoId => ({ postoId }))
  await guardar('contratos/k', { clienteId: 'c', status: 'Ativo', enderecos })
  await guardar('contratos/k2', { clienteId: 'c', status: 'Ativo', enderecos: [{ postoId: 'dos-dois' }] })
  await guardar('postos/dele', { clienteId: 'c', contratoId: 'k' })
  await guardar('postos/livre', { clienteId: 'c' })
  for (const id of ['dos-dois', 'solto']) await guardar(`postos/${id}`, { clienteId: 'c' })
  await guardar('postos/fechado', { clienteId: 'c', contratoId: 'k' })
  const fechou = `${mesAnterior(hoje().slice(0, 7))}-10`
  await banco.atualizar(`${RAIZ}/postos/fechado`, { status: 'Inativo', valeDesde: fechou })
})

const FICAM = { 'dos-dois': 'c c', solto: 'c c', fechado: 'c c' }

test('os postos vão com o contrato, tenham ou não contrato próprio; os que já tinham fechado ficam com quem os teve', async () => {
  // Quem só cuida do cliente novo não lê o que se disse do posto quando ele era de outro.
  const avaliar = (dia: string) => guardar(`feedbacks/${dia}`, { postoId: 'dele', data: `${dia}T23:30:00-03:00` })
  await avaliar(somarDias(ESTE_MES, -1))
  await avaliar(ESTE_MES)
  await passar('novo', ESTE_MES)
  const avaliacoes = await banco.buscar<{ clienteId: string }>(`${RAIZ}/feedbacks`)
  expect(avaliacoes.map(({ clienteId }) => clienteId)).toEqual(['c', 'novo'])
  expect(await donos()).toEqual({ ...FICAM, dele: 'novo novo', livre: 'novo novo' })
  expect(await donos(somarDias(ESTE_MES, -1))).toEqual({ ...FICAM, dele: 'novo c', livre: 'novo c' })
})

test('o contrato que só passa no mês que vem leva os postos no dia, ainda que o servidor estivesse parado', async () => {
  await passar('novo', MES_QUE_VEM)
  const ainda = { ...FICAM, dele: 'c c', livre: 'c c' }
  expect(await donos()).toEqual(ainda)
  const rodar = (dia: string) =>
    servidor.rotinas.rodar('postosDoContrato', AMBIENTE_DE_TESTE, new Date(`${dia}T12:00:00-03:00`))
  await rodar(somarDias(MES_QUE_VEM, -1))
  expect(await donos()).toEqual(ainda)
  await rodar(somarDias(MES_QUE_VEM, 1))
  expect(await donos(MES_QUE_VEM)).toEqual({ ...FICAM, dele: 'novo novo', livre: 'novo novo' })
  expect(await donos()).toEqual({ ...FICAM, dele: 'novo c', livre: 'novo c' })
})

test('a correção de quem sempre foi o cliente leva também os fechados, e só os que são do contrato', async () => {
  await guardar('contratos/k', { clienteId: 'c', status: 'Ativo' })
  await passar('certo', SEMPRE)
  expect(await donos('2020-01-01')).toEqual({
    ...FICAM,
    livre: 'c c',
    dele: 'certo certo',
    fechado: 'certo certo',
  })
})
