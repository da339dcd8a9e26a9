// @vitest-environment happy-dom

import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { ParametrosDoDp } from '../parametros'
import { OrganizacaoPage } from './OrganizacaoPage'

const DP = 'orgs/alfa/config/dp'
const PORTEIRO = { nome: 'Porteiro', ativo: true, contaNaCota: true, cbo: '517410', salarioBaseCentavos: 178_420 }

const porLer = vi.hoisted(() => ({ atual: null as { carregando: boolean; erro: string | null } | null }))
vi.mock('../parametros/useConvencoes', async original => {
  const { useConvencoes } = await original<typeof import('../parametros/useConvencoes')>()
  return {
    useConvencoes: () => {
      const lidas = useConvencoes()
      return porLer.atual ? { convencoes: [], ...porLer.atual } : lidas
    },
  }
})

const servidor = await abrirServidorDosTestes()
beforeAll(async () => {
  await servidor.banco.gravar('orgs/alfa/funcionarios/p1', { nome: 'Ana', cargo: 'porteiro', status: 'Ativo' })
  await servidor.banco.gravar('convencoes/cct', {
    nome: 'CCT Asseio',
    vigenteDe: '2020-01-01',
    vigenteAte: null,
    tabelaDeFuncoes: [
      { nome: 'PORTEIRO', centavos: 190_000 },
      { nome: 'COPEIRA', centavos: 160_000 },
    ],
  })
})
beforeEach(async () => {
  await servidor.banco.gravar(DP, {
    cargos: [PORTEIRO],
    departamentos: ['BASE ADM'],
    transferenciaEntreEmpresas: 'bloquear',
  })
})
afterEach(cleanup)

const guardado = async () => (await servidor.banco.ler<ParametrosDoDp>(DP))!

async function abrir(endereco: string) {
  await entrarNoTeste(servidor, 'RH')
  render(
    <MemoryRouter initialEntries={[endereco]}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <OrganizacaoPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  await waitFor(() => expect(screen.queryByText(/Você pode consultar/)).toBeNull())
}
const escrever = (rotulo: string, value: string) =>
  fireEvent.change(screen.getByLabelText(rotulo), { target: { value } })
const apertar = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

test('um cargo novo entra no alto com o CBO do catálogo, e o salário dele fica no histórico', async () => {
  await abrir('/?aba=cargos')
  await screen.findByLabelText('Salário base de Porteiro')
  escrever('Novo cargo', '  porteiro ')
  apertar('Adicionar')
  await screen.findByText('Já existe o cargo "porteiro".')
  escrever('Novo cargo', ' Vigilante   Noturno ')
  apertar('Adicionar')
  escrever('Salário base de Vigilante Noturno', '212540')
  apertar('Salvar cargos')

  await screen.findByText('Cargos salvos — a ficha do colaborador já usa a lista e o salário base.')
  const novo = {
    nome: 'Vigilante Noturno',
    ativo: true,
    contaNaCota: true,
    cbo: '517330',
    salarioBaseCentavos: 212_540,
  }
  const { cargos, cargosHistorico, departamentos } = await guardado()
  expect(cargos).toEqual([novo, PORTEIRO])
  expect(cargosHistorico).toMatchObject([
    { cargo: 'Vigilante Noturno', tipo: 'criado', de: null, para: 212_540, origem: 'manual', por: 'RH' },
  ])
  expect(departamentos).toEqual(['BASE ADM'])
})

test('antes de mudar o vale de alguém, pergunta; "Não gravar" não grava nada', async () => {
  await abrir('/?aba=cargos')
  await screen.findByLabelText('Categoria sindical de Porteiro')
  escrever('Categoria sindical de Porteiro', 'Vigilância patrimonial')
  const pergunta = async () => {
    await waitFor(() => {
      apertar('Salvar cargos')
      screen.getByRole('dialog')
    })
    return within(screen.getByRole('dialog', { name: 'O vale de hoje muda' }))
  }
  const primeira = await pergunta()
  primeira.getByText(/Porteiro: 1 pessoa ativa passa de Asseio e conservação para Vigilância patrimonial no vale\./)
  fireEvent.click(primeira.getByText('Não gravar'))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect((await guardado()).cargos).toEqual([PORTEIRO])

  const segunda = await pergunta()
  fireEvent.click(segunda.getByText('Gravar assim mesmo'))
  segunda.getByText('Diga se isto mudou, e a partir de quando, ou se sempre foi assim.')
  fireEvent.click(segunda.getByLabelText('Sempre foi assim (correção)'))
  fireEvent.click(segunda.getByText('Gravar assim mesmo'))
  await screen.findByText(/^Cargos salvos/)
  expect(await guardado()).toMatchObject({
    cargos: [{ ...PORTEIRO, categoriaSindical: 'Vigilância patrimonial' }],
    categoriaDosCargos: { porteiro: 'vigilancia' },
  })
})

test('puxa os pisos marcados de uma convenção, com a origem e os CBOs que faltam', async () => {
  await abrir('/?aba=cargos')
  await screen.findByText('−R$ 115,80 do piso')
  apertar('Puxar de uma convenção')
  const janela = within(screen.getByRole('dialog'))
  fireEvent.click(janela.getByRole('combobox'))
  fireEvent.click(await screen.findByRole('option', { name: /CCT Asseio/ }))
  fireEvent.click(await janela.findByText('Marcar todas'))
  fireEvent.click(janela.getByText('Puxar e salvar 2'))
  await screen.findByText(
    '1 cargo(s) criado(s) e 1 salário(s) atualizado(s) a partir da convenção · 1 CBO(s) preenchido(s) pelo catálogo oficial — confira.',
  )
  const origem = { convencaoId: 'cct', convencaoNome: 'CCT Asseio', vigenteDe: '2020-01-01', registro: null }
  expect(await guardado()).toMatchObject({
    cargos: [
      { nome: 'Porteiro', salarioBaseCentavos: 190_000, origem },
      { nome: 'Copeira', salarioBaseCentavos: 160_000, cbo: '513425', origem },
    ],
    cargosHistorico: [{ tipo: 'salario' }, { tipo: 'criado', origem: 'CCT CCT Asseio' }],
  })
})

test('o salário base que sobe não sobe o de ninguém: a pergunta diz isso, e o aviso, quem ficou abaixo dele', async () => {
  const ANA = 'orgs/alfa/funcionarios/p1'
  await servidor.banco.mesclar(ANA, { salarioCentavos: 178_420 })
  await abrir('/?aba=cargos')
  await screen.findByLabelText('Salário base de Porteiro')
  escrever('Salário base de Porteiro', '185000')
  await waitFor(() => {
    apertar('Salvar cargos')
    screen.getByRole('dialog')
  })
  const pergunta = within(screen.getByRole('dialog'))
  pergunta.getByText(/O salário de quem já trabalha não muda\./)
  fireEvent.click(pergunta.getByLabelText('Sempre foi assim (correção)'))
  fireEvent.click(pergunta.getByText('Gravar'))
  await screen.findByText(/ 1 pessoa ainda ganha menos do que o novo salário base de Porteiro: suba-a pela ficha/)
  expect(await servidor.banco.ler(ANA)).toMatchObject({ salarioCentavos: 178_420 })
})

test('uma aba que não existe abre os setores, que se guardam em maiúsculas', async () => {
  await servidor.banco.gravar('orgs/alfa/postos/p', { nome: 'Operações' })
  await abrir('/?aba=outra')
  await screen.findByDisplayValue('BASE ADM')
  escrever('Novo setor', 'operações')
  apertar('Adicionar')
  screen.getByText('Alterações não salvas.')
  await screen.findByText('Já são nomes de postos, e na ficha aparecem só entre eles: OPERAÇÕES.')
  apertar('Salvar setores')
  await screen.findByText('Setores salvos — já aparecem na ficha do colaborador, junto com os postos.')
  expect((await guardado()).departamentos).toEqual(['OPERAÇÕES', 'BASE ADM'])
})

test('quem não vê salários recebe os cargos sem eles', async () => {
  const anteriores = [{ campo: 'salarioBaseCentavos', ate: '2026-01-31', valor: 178_420 }]
  await servidor.banco.atualizar(DP, {
    cargos: [{ ...PORTEIRO, anteriores }],
    cargosHistorico: [{ cargo: 'Porteiro', para: 178_420 }],
  })
  const pagina = await entrarNoTeste(servidor, 'Operacional')
  const lido = await lerDocumento(documentoPorCaminho(pagina.banco, DP))
  const { salarioBaseCentavos: _, ...semSalario } = PORTEIRO
  expect(lido.data()).toMatchObject({ cargos: [semSalario], departamentos: ['BASE ADM'] })
  expect(JSON.stringify(lido.data())).not.toContain('178420')
})

test.each([
  ['enquanto não se leem', { carregando: true, erro: null }],
  ['se não se conseguem ler', { carregando: false, erro: 'Caiu.' }],
])('%s as convenções, não se diz que um cargo não tem nenhuma, nem que nenhum está abaixo do piso', async (_, como) => {
  porLer.atual = como
  await abrir('/?aba=cargos')
  await screen.findByTitle('As convenções ainda não foram lidas')
  expect(screen.getByRole('radio', { name: /Abaixo do piso/ }).textContent).toBe('Abaixo do piso —')
  expect(!!screen.queryByRole('alert')).toBe(!!como.erro)
  porLer.atual = null
})
