/*
 * Follows the name of the oldest active company into the identity, both through the trigger and
 * through the routine that goes over every environment. Writes made without triggers stand for
 * data that the trigger never saw.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { comPadroes, identidadePadrao } from '../identidade'
import { lerNomeDaCasa } from './lerNomeDaCasa'
import { guardarNomesDasEmpresas } from './nomeDaEmpresa'

const { banco, armazem, gatilhos } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const EMPRESAS = `${RAIZ}/empresas`

async function nomeDeQuemFala(): Promise<string> {
  // The name is written by a trigger, so reading before it finishes could return the old one.
  await gatilhos.esperar()
  return comPadroes(await banco.ler(`${RAIZ}/config/layout`)).nomeExibicao
}

test('sem nome digitado, a casa fala com o da primeira empresa ativa; o digitado fica', async () => {
  await banco.semGatilhos().gravar(`${EMPRESAS}/z`, { nome: 'Sentinela Ltda', criadoEm: new Date('2026-01-10') })
  expect(await nomeDeQuemFala()).toBe(identidadePadrao.nomeExibicao)
  // With neither a typed name nor a company's, the name of the environment itself is used.
  expect(await lerNomeDaCasa(banco, AMBIENTE_DE_TESTE)).toBe('Alfa Serviços')
  await guardarNomesDasEmpresas(banco)
  expect(await nomeDeQuemFala()).toBe('Sentinela Ltda')
  expect(await lerNomeDaCasa(banco, AMBIENTE_DE_TESTE)).toBe('Sentinela Ltda')

  // Its id sorts before z but it was created later, which shows that the date decides.
  await banco.gravar(`${EMPRESAS}/a`, { nome: 'Limpa Bem Ltda', criadoEm: new Date('2026-03-10') })
  expect(await nomeDeQuemFala()).toBe('Sentinela Ltda')
  await banco.atualizar(`${EMPRESAS}/z`, { nome: 'Sentinela Vigilância Ltda' })
  expect(await nomeDeQuemFala()).toBe('Sentinela Vigilância Ltda')
  await banco.atualizar(`${EMPRESAS}/z`, { ativo: false })
  expect(await nomeDeQuemFala()).toBe('Limpa Bem Ltda')

  await banco.mesclar(`${RAIZ}/config/layout`, { nomeExibicao: 'Grupo Sentinela' })
  // No active company is left, so nomeDaEmpresa is emptied, yet the typed name stays.
  await banco.apagar(`${EMPRESAS}/a`)
  expect(await nomeDeQuemFala()).toBe('Grupo Sentinela')
})

test('o nome guarda-se também enquanto alguém cadastra uma empresa atrás da outra', async () => {
  // Taken before the spy is installed, or the mock would end up calling itself.
  const { consultar } = armazem
  let cadastradas = 0
  // Adds a company after each reading of the list. If the transaction required the list to stand
  // still, every attempt would meet a new conflict.
  vi.spyOn(armazem, 'consultar').mockImplementation(async consulta => {
    const resposta = await consultar.call(armazem, consulta)
    if (consulta.colecao === EMPRESAS)
      await banco.semGatilhos().gravar(`${EMPRESAS}/nova${cadastradas++}`, { nome: 'Nova', criadoEm: new Date() })
    return resposta
  })
  await banco.semGatilhos().gravar(`${EMPRESAS}/b`, { nome: 'Boa Guarda Ltda', criadoEm: new Date('2026-01-01') })
  await guardarNomesDasEmpresas(banco)
  // A single addition means that the list was read once, with no second attempt.
  expect(cadastradas).toBe(1)
  expect(await banco.ler(`${RAIZ}/config/layout`)).toMatchObject({ nomeDaEmpresa: 'Boa Guarda Ltda' })
})
