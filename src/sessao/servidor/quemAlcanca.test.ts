/*
 * Checks who gets told about a record: people must pass the role test and also have the record
 * within their reach. One test changes profiles and a group step by step on a shared server and
 * compares the names after each step.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { temPapel } from '../permissoes/ator'
import { quemAlcanca } from './quemAlcanca'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const mudar = (papel: PapelDeTeste, dados: object) =>
  servidor.banco.mesclar(`${RAIZ}/usuarios/${servidor.uids[papel]}`, dados)

test('avisa-se quem tem o direito e alcança o registro, pelo perfil ou pelo grupo', async () => {
  const registro = { id: 'v', postoId: 'p1' }
  const avisados = async () => {
    const pode = (quem: Parameters<typeof temPapel>[0]) => temPapel(quem, 'Admin', 'RH', 'Operacional')
    const pessoas = await quemAlcanca(servidor, AMBIENTE_DE_TESTE, 'turnos', registro, pode)
    return pessoas.map(({ nome }) => nome).sort()
  }
  // Active, yet never expected in the list, since devices are not people.
  await servidor.banco.gravar(`${RAIZ}/usuarios/tablet`, { nome: 'Tablet', role: 'Dispositivo', ativo: true })
  expect(await avisados()).toEqual(['Admin', 'Operacional', 'RH'])
  // The record is at 'p1', so a group limited to 'p2' drops Operacional, while RH, limited to
  // 'p1', stays.
  await servidor.banco.gravar(`${RAIZ}/grupos/sul`, { nome: 'Sul', permissoes: { postosPermitidos: ['p2'] } })
  await mudar('Operacional', { gruposIds: ['sul'] })
  await mudar('RH', { permissoes: { postosPermitidos: ['p1'] } })
  expect(await avisados()).toEqual(['Admin', 'RH'])
  await mudar('RH', { ativo: false })
  expect(await avisados()).toEqual(['Admin'])
})
