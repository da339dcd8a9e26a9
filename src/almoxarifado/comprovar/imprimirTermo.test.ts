/*
 * Checks what the handover term says about the recipient, both right after the handover and when
 * printed again from the stored event. Opening the paper is mocked, so the assertions read the
 * HTML that would have been shown. Ana and Rui have records on the test server, while "outro" has
 * none.
 */
import { expect, test, vi } from 'vitest'
import { abrirPapel } from '@/data/papel/abrir'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { imprimirTermoDaEntrega } from '../patrimonio/ficha/termoDaEntregaFeita'
import { imprimirTermoDoLote } from './termo'

// Vitest hoists this above the imports, so the term modules load with the mock in place.
vi.mock('@/data/papel/abrir', () => ({ papelNaPropriaTela: () => true, abrirPapel: vi.fn(() => null) }))

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${lerOrgIdAtual()}`
const radio = { id: 'r', patrimonio: 'PAT-1', categoria: 'Rádio HT' }
/**
 * Puts the company id in the printed name, which lets the HTML reveal which employer was chosen.
 */
const marcaDe = (empresaId?: string | null) => ({ empresa: empresaId ? `Empresa ${empresaId}` : 'Grupo' })
const papel = () => vi.mocked(abrirPapel).mock.lastCall![0]

// Everything about Ana changes on 2024-11-01: until 31 October she is Vigilante, number 12, at
// atalaia; afterwards Auxiliar de limpeza, number 90, at clara.
await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, {
  nome: 'Ana',
  cpf: '529.982.247-25',
  cargo: 'Auxiliar de limpeza',
  vigenciasContratuais: [
    { aPartirDe: '2024-11-01', muda: { cargo: 'Auxiliar de limpeza' }, antes: { cargo: 'Vigilante' }, em: '' },
  ],
  matricula: '90',
  contratosAnteriores: [{ admissao: '2020-01-06', desligamentoEm: '2024-10-31', matricula: '12' }],
  empresaId: 'clara',
  empresasAnteriores: [{ transferenciaId: 't', empresaId: 'atalaia', ate: '2024-10', ultimoDia: '2024-10-31' }],
})
await servidor.banco.gravar(`${RAIZ}/funcionarios/rui`, { nome: 'Rui', cargo: 'Brigadista' })

// The screen data disagrees with the records on purpose: Ana's says atalaia and Rui's says
// Porteiro, yet the record must win. Only "outro" falls back to the screen's number and company.
test.each([
  ['ana', [{ id: 'ana', matricula: '77', empresaId: 'atalaia' }], 'CPF 529.982.247-25', 'Entrega — Empresa clara'],
  ['rui', [{ id: 'rui', cargo: 'Porteiro' }], 'Brigadista', 'Entrega — Grupo'],
  ['outro', [{ id: 'outro', matricula: '78', empresaId: 'atalaia' }], 'Matrícula 78', 'Entrega — Empresa atalaia'],
])('o termo do que %s acabou de receber diz o que está na ficha, e sem ela o que a tela sabe', async (...caso) => {
  const [pessoaId, pessoas, ...ditos] = caso
  const semProva = { posto: null, observacao: null, assinatura: null, confirmacao: null }
  const termo = { itens: [{ ativo: radio, condicao: 'bom' }], pessoaId, pessoaNome: 'Quem recebe', ...semProva }
  await imprimirTermoDoLote(termo, { pessoas, marcaDe })
  for (const dito of ditos) expect(papel()).toContain(dito)
})

// Both instants share one UTC date, so taking the day in UTC would give the first case the wrong
// employer.
test.each([
  // 22h do dia 31, em São Paulo.
  ['2024-11-01T01:00:00Z', 'Vigilante', 'Matrícula 12', 'atalaia', 'clara'],
  ['2024-11-01T15:00:00Z', 'Auxiliar de limpeza', 'Matrícula 90', 'clara', 'atalaia'],
])(
  'o termo de %s, impresso de novo, é do empregador de então, nas duas vias',
  async (quando, cargo, matricula, sua, outra) => {
    const destino = { tipo: 'pessoa', id: 'ana', nome: 'Ana' } as const
    const evento = { id: 'e', ativoId: 'r', tipo: 'entrega', quando, origem: null, destino } as never
    await imprimirTermoDaEntrega(evento, { ativo: radio, eventos: [evento], config: null, marcaDe })
    // The global match counts occurrences, one for each copy of the term.
    expect(papel().match(new RegExp(`<div class="nome">Empresa ${sua}`, 'g'))).toHaveLength(2)
    expect(papel()).toContain(cargo)
    expect(papel()).toContain(matricula)
    expect(papel()).not.toContain(`Empresa ${outra}`)
  },
)
