// @vitest-environment happy-dom
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { createElement, type FunctionComponent } from 'react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { PrazosDpPage } from '@/cadastro/prazos/PrazosDpPage'
import type { Dia, Mes } from '@/data/calendario/dias'
import { CartaoPrazosDoDp } from '@/paineis/cartoes/dp/CartaoPrazosDoDp'
import type { CobrancaDoGestor } from '@/paineis/gestor/tipos'
import { type ContextoDoCartao, ContextoDoPainel } from '@/paineis/quadro/chao/usePainel'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { abrirCasa } from './paraTestes'

/* Janeiro, fevereiro e abril foram ao governo. De março, quem fechava a folha estava de férias, e ninguém lhe tocou. */

const { em, gravar, ler } = await abrirCasa('2026-05-20', 'Admin')
await gravar('config/gestor', { dp: { ligado: true } })
await gravar('empresas/norte', { nome: 'Norte', cnpj: '11222333000181' })
/**
 * The far-off medical exam date keeps that deadline out of the lists, and January 2026 as the
 * start means no earlier payroll can be owed.
 */
const ana = { nome: 'Ana', status: 'Ativo', empresaId: 'norte', asoValidade: '2030-01-01', pontoDesde: '2026-01-01' }
await gravar('funcionarios/ana', { ...ana, admissao: '2026-01-01' })
await gravar('esocial_config/norte', { ambiente: 'producao' })
/**
 * The document id joins company, environment and month, so each month sent is a record of its own.
 */
const mandar = (competencia: Mes) =>
  gravar(`esocial_competencias/norte_producao_${competencia}`, {
    ...{ empresaId: 'norte', ambiente: 'producao', indApuracao: 1, situacao: 'fechada' },
    competencia,
  })

/**
 * Renders a screen inside the providers it needs and waits for a text that shows its data has
 * arrived; reading sooner would catch a half-loaded page.
 */
async function textoDe(Tela: FunctionComponent, espera: RegExp) {
  const painel = { hoje: new Date().toISOString().slice(0, 10), estilo: {}, linhasNoBloco: 5 } as ContextoDoCartao
  const noPainel = createElement(ContextoDoPainel, { value: painel }, createElement(Tela))
  const { container } = render(createElement(MemoryRouter, null, createElement(AuthProvider, null, noPainel)))
  await screen.findAllByText(espera)
  const texto = container.textContent!
  // The search covers the whole document, so a screen left mounted could satisfy the next call's
  // wait with old text.
  cleanup()
  return texto
}

/** As folhas por fechar de que falam a lista, a tela inicial e o Gestor. */
async function folhasPorFechar(dia: Dia) {
  em(dia)
  // The manager's round runs first because the charges read below are what it leaves in the
  // database.
  await noServidor<typeof import('@/paineis/gestor/servidor/gestorAgora.funcao')>('gestorAgora')({
    orgId: AMBIENTE_DE_TESTE,
    setor: 'dp',
  })
  const cobrancas = (await ler<CobrancaDoGestor>('gestor_cobrancas')).filter(um => um.situacao === 'aberta')
  // A global match gives null when nothing is found, while flatMap gives an empty list; that is
  // why the "nothing due" result mixes the two. The home card's label and its count are joined
  // without a space in textContent, hence "eSocial1".
  return {
    lista: (await textoDe(PrazosDpPage, /contado em/)).match(/Folha de [\d/]+|há \d+ dias/g),
    inicio: (await textoDe(CartaoPrazosDoDp, /apurado/)).match(/\d+ vencido|Fechamento do eSocial\d+/g),
    gestor: cobrancas.flatMap(({ itens }) => itens.flatMap(({ texto }) => texto.match(/Folha de .*/)?.[0] ?? [])),
  }
}

test('a folha de março está vencida em maio e em novembro, até ir ao governo ou a empresa deixar de o fazer por aqui', async () => {
  for (const mes of ['2026-01', '2026-02', '2026-04']) await mandar(mes)
  // Days run from the due date, 15 April: 35 to 20 May, 209 to 10 November, 220 to 21 November.
  const ditas = (haDias: number) => ({
    lista: ['Folha de 03/2026', `há ${haDias} dias`],
    inicio: ['1 vencido', 'Fechamento do eSocial1'],
    gestor: ['Folha de 03/2026 · Norte: Fechar e transmitir ao governo. Venceu em 15/04/2026.'],
  })
  expect(await folhasPorFechar('2026-05-20')).toEqual(ditas(35))
  // Sent through October so that March stays the only month missing in every November check.
  for (const mes of ['2026-05', '2026-06', '2026-07', '2026-08', '2026-09', '2026-10']) await mandar(mes)
  expect(await folhasPorFechar('2026-11-10')).toEqual(ditas(209))

  const nada = { lista: null, inicio: null, gestor: [] }
  // Switching the company off silences all three places without settling March: once it is back
  // on, the count resumes at 220, not from zero.
  await gravar('esocial_config/norte', { ambiente: 'desligado' })
  expect(await folhasPorFechar('2026-11-20')).toEqual(nada)
  await gravar('esocial_config/norte', { ambiente: 'producao' })
  expect(await folhasPorFechar('2026-11-21')).toEqual(ditas(220))
  await mandar('2026-03')
  expect(await folhasPorFechar('2026-11-22')).toEqual(nada)
})
