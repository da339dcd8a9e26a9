// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { SituacaoPorExtenso } from '../grupos/ListaDeConvidados'
import type { ConvidadoDoGrupo, EstadoDoConector } from '../tipos'
import { errosDoRitmo } from './AjustesDoNumero'
import { PassosDoConector } from './PassosDoConector'
import { rotuloDaAcao, rotuloDaSaida } from './rotulos'
import { SeloDoConector } from './SeloDoConector'
import { situacaoDoConector } from './useEstadoDoConector'

// Vitest lifts this call above the imports, so the steps component already receives the replaced
// hook. The rest of the module stays real, because the component also needs the file name and the
// link builder from it.
vi.mock('../../conector/useVersaoDoConector', async importar => ({
  ...(await importar<object>()),
  useVersaoDoConector: () => ({ versao: '2.1.0', arquivos: { 'tarvo-conector.exe': { bytes: 83_600_000 } } }),
}))

/**
 * A fixed instant, passed to situacaoDoConector as the current time, keeps the pulse ages exact
 * whatever day the tests run.
 */
const AGORA = Date.parse('2026-12-01T15:00:00Z')
const ha = (segundos: number) => new Date(AGORA - segundos * 1_000).toISOString()
/**
 * Starts from a pulse ten seconds old, which counts as alive. `resto` comes last, so a row can
 * override it, even with undefined to stand for a computer that never gave a pulse.
 */
const conector = (resto: Partial<EstadoDoConector>): EstadoDoConector => ({ id: 'atual', pulsoEm: ha(10), ...resto })

const SEM_SINAL = 'Conector sem sinal (computador desligado ou sem internet)'
// A pulse 91 seconds old beats a stored state of "conectado". The last row has a final number but
// no state: it reads as disconnected, and the number is left out because it is shown only when
// connected.
test.each<[string, EstadoDoConector | null, string]>([
  ['Conectado · 4321', conector({ estado: 'conectado', numeroFinal: '4321' }), 'bg-emerald-500'],
  [SEM_SINAL, conector({ estado: 'conectado', pulsoEm: ha(91) }), 'bg-red-500'],
  [SEM_SINAL, conector({ estado: 'conectado', pulsoEm: undefined }), 'bg-red-500'],
  ['Nenhum computador pareado ainda', null, 'bg-red-500'],
  ['Conexão encerrada pelo celular', conector({ estado: 'encerrada' }), 'bg-red-500'],
  ['Número desconectado', conector({ numeroFinal: '4321' }), 'bg-amber-500'],
])('o selo: %s', (texto, estado, cor) => {
  const { container } = render(<SeloDoConector s={{ ...situacaoDoConector(estado, AGORA), carregando: false }} />)
  expect(container.textContent).toBe(texto)
  // Text and colour come from separate functions, so each is checked on its own.
  expect(container.querySelector(`.${cor}`)).not.toBeNull()
})

/**
 * Returns the numbers of the open steps, recognising each by a phrase from its body, since the
 * titles are shown even when closed.
 */
const corpos = (passo: number, mostrarFeitos = false) => {
  const { unmount } = render(
    <PassosDoConector passo={passo} mostrarFeitos={mostrarFeitos} pareamento="o código" conexao="o QR" />,
  )
  const textos = [/fica ligado durante/, /Não precisa de senha/, /Gere o código aqui/, /^o QR$/, /perto do relógio/]
  // The index becomes a step number: finding only the fourth phrase gives [4].
  const abertos = textos.flatMap((texto, i) => (screen.queryByText(texto) ? [i + 1] : []))
  // Several calls run inside one test, and `screen` searches the whole document, so a list left
  // behind would be counted in the next call.
  unmount()
  return abertos
}

test('os passos da instalação abrem quando chega a vez deles', () => {
  // Step 1 opens the first three together, step 4 opens alone unless finished steps are requested,
  // and step 5 does not reopen the earlier ones.
  expect([corpos(1), corpos(4), corpos(4, true), corpos(5)]).toEqual([[1, 2, 3], [4], [1, 2, 3, 4], [5]])
  render(<PassosDoConector passo={1} pareamento="" conexao="" />)
  expect(screen.getByText('versão 2.1.0 · 84 MB')).toBeTruthy()
})

test('como se lê cada convidado, cada ação e cada pedido', () => {
  const convidado: ConvidadoDoGrupo = {
    tipo: 'colaborador',
    id: 'ana',
    nome: 'Ana',
    chave: '',
    final: '0011',
    situacao: 'enviado',
    motivo: null,
    itemId: null,
    envios: 1,
    enviadoEm: ha(90),
    entrouEm: ha(80),
  }
  const texto = (resto: Partial<ConvidadoDoGrupo>) => {
    const { container, unmount } = render(<SituacaoPorExtenso convidado={{ ...convidado, ...resto }} />)
    const lido = container.textContent
    unmount()
    return lido
  }
  expect(texto({})).toBe('0011 · Convite enviado · no grupo')
  expect(texto({ saiuEm: ha(10), ultimoEnvioOrigem: 'automatico' })).toBe(
    '0011 · Convite enviado · entrou e saiu · convite automático',
  )
  expect(texto({ entrouEm: null, situacao: 'erro', motivo: 'sem WhatsApp' })).toBe(
    '0011 · Convite não saiu — sem WhatsApp',
  )
  expect([rotuloDaAcao('inventada'), rotuloDaSaida('inventada')]).toEqual(['Outra ação', 'contar membros'])
  // With 90 as the lower bound and 60 as the upper, the error belongs to the upper field alone; 41
  // per hour is refused separately.
  expect(errosDoRitmo({ menor: '90', maior: '60', porHora: '41' })).toMatchObject({
    menor: false,
    maior: expect.any(String),
    porHora: expect.any(String),
  })
})
