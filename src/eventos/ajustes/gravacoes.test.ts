/*
 * Saves edited forms against a test database in cases where the stored record and the open form do
 * not match. Both tests store a record, open a form from it, change one thing, save with the
 * opened form alongside the edited one, and read the record back.
 */
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { errosDaRota, formularioDaRota } from '../rotas/formularioDaRota'
import { gravarRota } from '../rotas/gravarRota'
import type { LocalDeEvento, RotaDaNoite } from '../tipos'
import { formularioDoCadastro } from './formularioDoCadastro'
import { gravarCadastro } from './gravarCadastro'

const { servidor } = await entrarNoAmbienteDeTeste('Admin')
const { banco } = servidor
/**
 * Reads the current environment, so it must come after the sign-in above.
 */
const RAIZ = `orgs/${lerOrgIdAtual()}`

test('os cargos mudam também depois de outro ajuste se ter gravado primeiro', async () => {
  const guardada = { bloquearCnvVencida: true }
  await banco.gravar(`${RAIZ}/config/eventos`, guardada)
  // The stored config has no funcoes, yet the form opens showing the factory ones. That difference
  // must not pass for a colleague's change, and bloquearCnvVencida must survive the save.
  const aoAbrir = formularioDoCadastro(guardada)
  await gravarCadastro(aoAbrir, { ...aoAbrir, funcoes: ['Copa'] })
  expect(await banco.ler(`${RAIZ}/config/eventos`)).toMatchObject({ ...guardada, funcoes: ['Copa'] })
})

test('a rota ganha uma casa ainda que outra tenha mudado de nome e de lugar', async () => {
  // The stored stop keeps the old name and position, while casas below already has "Bar do Zé"
  // elsewhere. Adding the club must succeed and refresh the old name too.
  const bar = { localId: 'bar', localNome: 'Bar', lat: -22.9, lng: -43.1 }
  const dados = { supervisorUid: 's', data: '2026-10-10', diasSemana: [], obrigacoes: [], paradas: [bar] }
  await banco.gravar(`${RAIZ}/eventos_rotas/orla`, dados)
  const rota = { id: 'orla', ...dados } as unknown as RotaDaNoite
  const casas = [
    { id: 'bar', nome: 'Bar do Zé', geo: { lat: -22.8, lng: -43.2 } },
    { id: 'clube', nome: 'Clube', geo: null },
  ] as LocalDeEvento[]
  const aoAbrir = formularioDaRota(rota, rota.data)
  const form = { ...aoAbrir, paradas: [...aoAbrir.paradas, { id: 'clube', horaPrevista: '' }] }
  await gravarRota(rota.id, aoAbrir, form, { casas, pessoas: [], rota })
  // The same form is checked twice, with its own date and with a blank one; only the blank date
  // gives an error.
  expect([form.data, ''].map(data => !!errosDaRota({ ...form, data }).data)).toEqual([false, true])
  const { paradas } = (await banco.ler<RotaDaNoite>(`${RAIZ}/eventos_rotas/orla`))!
  expect(paradas.map(p => p.localNome)).toEqual(['Bar do Zé', 'Clube'])
})
