// @vitest-environment happy-dom

import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeAll, expect, test, vi } from 'vitest'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { chaveDoConsole, enderecoDoConsole } from '@/shell/casca/enderecosDoConsole'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { rotasDe } from '@/shell/inicio/rotas'
import { ContextoDasSalas } from '@/shell/inicio/salas'
import { salas } from '@/telas'
import { conferirEntrada, textoDoAcessoDoSuporte } from './textos'

const servidor = await abrirServidorDosTestes()
beforeAll(async () => {
  for (const email of ['equipe@plataforma.example', 'outra@plataforma.example'])
    await servidor.contas.criar({ email, senha: SENHA_DE_TESTE, emailVerificado: true, marcas: { equipe: true } })
})

test.each([
  [20 / 60, ' depois de 1 min.'],
  [90.5, ' depois de 91 min.'],
  [null, ' do ambiente.'],
  [-1, ' do ambiente.'],
])('a saída depois de %s minutos termina em "%s"', (minutos, fim) =>
  expect(textoDoAcessoDoSuporte('saida', null, minutos).endsWith(fim)).toBe(true),
)

test.each([
  ['demonstracao', '', true],
  ['suporte', '  ', false],
  ['suporte', 'ver a escala', true],
  ['', 'ver a escala', false],
])('motivo "%s" com "%s"', (motivo, detalhe, pode) => expect(conferirEntrada(motivo, detalhe) === null).toBe(pode))

test('as telas do console têm endereço próprio, e levam a busca junto', () => {
  expect(chaveDoConsole('saas-clientes') && enderecoDoConsole('saas-clientes', '?secao=suporte')).toBe(
    '/console?secao=suporte',
  )
  expect(chaveDoConsole('funcionarios')).toBe(false)
})

test('a visita da equipe fica no histórico do cliente, da entrada à saída', async () => {
  const pagina = new PaginaDeTeste(servidor.endereco)
  usarNuvem(pagina.nuvem)
  await pagina.nuvem.autenticacao.entrar('equipe@plataforma.example', SENHA_DE_TESTE)
  const irPara = vi.spyOn(location, 'assign').mockImplementation(() => {})
  const roteador = createMemoryRouter(rotasDe(salas), { initialEntries: ['/console?secao=suporte'] })
  render(
    <ContextoDasSalas value={salas}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <RouterProvider router={roteador} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </ContextoDasSalas>,
  )
  fireEvent.click(await screen.findByText('Entrar'))
  const janela = within(await screen.findByRole('dialog', { name: 'Entrar no ambiente de Alfa Serviços' }))
  expect(janela.getByText('Entrar').closest('button')!.disabled).toBe(true)
  fireEvent.click(janela.getByText('Escolha o motivo…'))
  fireEvent.click(await screen.findByText('Suporte pedido pelo cliente'))
  fireEvent.change(janela.getByLabelText('O que vai fazer'), { target: { value: 'conferir a escala' } })
  fireEvent.click(janela.getByText('Entrar'))

  await screen.findByText('Voltar ao console')
  expect(roteador.state.location.pathname.startsWith('/app')).toBe(true)
  const historico = async (orgId = 'alfa') => {
    const { docs } = await servidor.armazem.consultar({
      colecao: `orgs/${orgId}/logs`,
      filtros: [],
      ordem: [['quando', 'asc']],
    })
    return docs.map(doc => JSON.parse(doc.texto) as RegistroDeAuditoria)
  }
  await waitFor(async () => expect(await historico()).toHaveLength(1))
  // A sessão termina sem se sair do cliente, e outra pessoa da equipe entra por esta aba.
  await pagina.nuvem.autenticacao.sair()
  await pagina.nuvem.autenticacao.entrar('outra@plataforma.example', SENHA_DE_TESTE)
  await waitFor(async () => expect(await historico()).toHaveLength(2))

  // Do console, sem voltar ao próprio ambiente, ela passa a outro cliente.
  await servidor.banco.criar('orgs/beta', { nome: 'Beta', demonstracao: true })
  await act(() => roteador.navigate('/console?secao=suporte'))
  fireEvent.click(await screen.findByText('Entrar'))
  const daBeta = within(await screen.findByRole('dialog', { name: 'Entrar no ambiente de Beta' }))
  const entrar = daBeta.getByText('Entrar')
  fireEvent.click(entrar)
  fireEvent.click(entrar)
  await waitFor(async () => expect(await historico('beta')).toHaveLength(1))
  fireEvent.click(await screen.findByText('Voltar ao console'))
  await waitFor(() => expect(irPara).toHaveBeenCalledWith('/console'))
  expect((await historico()).map(({ quemEmail, resumo }) => [quemEmail, resumo])).toEqual([
    [
      'equipe@plataforma.example',
      'A equipe da Tarvo Control entrou no ambiente — motivo: Suporte pedido pelo cliente (conferir a escala).',
    ],
    ['outra@plataforma.example', 'A equipe da Tarvo Control entrou no ambiente (motivo não informado).'],
    ['outra@plataforma.example', 'A equipe da Tarvo Control saiu do ambiente depois de 1 min.'],
  ])
  expect((await historico()).every(({ modoSuporte }) => modoSuporte)).toBe(true)
  expect((await historico('beta')).map(({ resumo }) => resumo)).toEqual([
    'A equipe da Tarvo Control entrou no ambiente — motivo: Demonstração do sistema.',
    'A equipe da Tarvo Control saiu do ambiente depois de 1 min.',
  ])
  cleanup()
  await pagina.fechar()
})
