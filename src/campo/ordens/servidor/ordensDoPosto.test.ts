import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { OrdemServico } from '../ordemDeServico'

const { banco, gatilhos } = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
const ler = (id: string) => banco.ler<OrdemServico>(`${RAIZ}/ordens_servico/${id}`)

test('o posto que passa a outro cliente leva as ordens por começar, e a que se repete não volta ao de antes', async () => {
  await banco.gravar(`${RAIZ}/clientes/b`, { nome: 'Beta', contatoNome: 'Rui', contatoCargo: 'Síndico' })
  await banco.gravar(`${RAIZ}/contratos/k2`, { numero: '2027/2', clienteId: 'b', empresaId: 'e2' })
  await banco.gravar(`${RAIZ}/postos/p`, { nome: 'Doca', clienteId: 'a', contratoId: 'k1' })
  const ordem = { postoId: 'p', clienteId: 'a', clienteNome: 'Alfa', contratoId: 'k1', ativa: true, historico: [] }
  const abrir = (id: string, mais: object) => banco.gravar(`${RAIZ}/ordens_servico/${id}`, { ...ordem, ...mais })
  await abrir('de-janeiro', { situacao: 'agendada', contato: { nome: 'Lia', cargo: '' } })
  await abrir('em-curso', { situacao: 'execucao' })
  await abrir('de-outro', { situacao: 'aberta', clienteId: 'c' })
  await banco.atualizar(`${RAIZ}/postos/p`, { clienteId: 'b', contratoId: 'k2' })
  await gatilhos.esperar()
  const daBeta = { clienteId: 'b', clienteNome: 'Beta', contratoNumero: '2027/2', empresaId: 'e2' }
  expect(await ler('de-janeiro')).toMatchObject({ ...daBeta, contato: { nome: 'Rui', cargo: 'Síndico' } })
  expect([await ler('em-curso'), await ler('de-outro')]).toMatchObject([{ clienteId: 'a' }, { clienteId: 'c' }])

  await abrir('seguinte', { situacao: 'agendada', origem: 'recorrente' })
  await gatilhos.esperar()
  expect(await ler('seguinte')).toMatchObject(daBeta)
})
