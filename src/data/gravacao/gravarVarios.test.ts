/*
 * Runs `gravarVarios` in the test environment and compares the errors it returns with what the
 * collections then hold. The first test mixes items that can share a batch with items that must go
 * alone. The second makes the shared batch itself fail, so the one-by-one fallback does the work.
 */
import { consulta, gravarDocumento, lerConsulta, lerDocumento } from '@nuvem/cliente/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { colecaoDasReservas, idDaReserva } from '../chaves/catalogo'
import { colecaoDoAmbiente, docDoAmbiente } from '../leituras/referencias'
import type { RegistroDeAuditoria } from '../trilha/mudanca'
import { gravarVarios } from './gravarVarios'
import { addItem } from './itens'

await entrarNoAmbienteDeTeste()

const fichas = async () =>
  (await lerConsulta(consulta(colecaoDoAmbiente('funcionarios')))).docs.map(doc => doc.data<{ nome: string }>())
const trilha = async () =>
  (await lerConsulta(consulta(colecaoDoAmbiente('logs')))).docs.map(doc => doc.data<RegistroDeAuditoria>().resumo)

test('cada um entra como entraria sozinho: com a sua reserva, a sua trilha e a sua recusa', async () => {
  // Written directly, without `addItem`, so no reservation is made here: the duplicate has to be
  // found through the field itself, though `Repetida` brings the same digits unpunctuated.
  await gravarDocumento(docDoAmbiente('funcionarios', 'antiga'), { nome: 'Antiga', cpf: '111.444.777-35' })
  const bia = await addItem('funcionarios', { nome: 'Bia', cpf: '390.533.447-05' })
  const erros = await gravarVarios('funcionarios', [
    { dados: { nome: 'Ana', cpf: '529.982.247-25' } },
    { dados: { nome: 'Repetida', cpf: '11144477735' } },
    { dados: { nome: 'Sem CPF' } },
    { id: bia, dados: { cargo: 'Vigilante' } },
    { id: 'nao-existe', dados: { cargo: 'Vigilante' } },
  ])
  // Results follow input order. The unknown id is left out of the batch and fails alone in
  // `updateItem`, so it does not block the others.
  expect(erros).toEqual([
    null,
    expect.objectContaining({ message: 'Já existe um cadastro com este CPF: Antiga.' }),
    null,
    null,
    expect.objectContaining({ code: 'not-found' }),
  ])
  expect((await fichas()).map(({ nome }) => nome).sort()).toEqual(['Ana', 'Antiga', 'Bia', 'Sem CPF'])
  const reserva = docDoAmbiente(
    colecaoDasReservas('funcionarios'),
    idDaReserva(AMBIENTE_DE_TESTE, 'documento', '52998224725'),
  )
  expect((await lerDocumento(reserva)).exists()).toBe(true)
  await vi.waitFor(async () =>
    expect(await trilha()).toEqual(
      expect.arrayContaining([
        'Criou colaborador "Ana"',
        'Criou colaborador "Sem CPF"',
        expect.stringMatching(/^Alterou colaborador .*: Cargo$/),
      ]),
    ),
  )
})

test('uma leva recusada inteira ainda grava os que podem entrar', async () => {
  // Nobody holds this CPF yet, so both Caios pass the check and the batch tries to create one
  // reservation twice.
  const cpf = '746.824.890-70'
  const erros = await gravarVarios('funcionarios', [
    { dados: { nome: 'Caio', cpf } },
    { dados: { nome: 'Caio de novo', cpf } },
    { dados: { nome: 'Davi' } },
  ])
  // The retries run concurrently, so either Caio may win: the count is fixed, the position is not.
  expect(erros.filter(erro => erro === null)).toHaveLength(2)
  expect((await fichas()).filter(({ nome }) => nome.startsWith('Caio'))).toHaveLength(1)
})
