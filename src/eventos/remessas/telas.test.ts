/*
 * Checks the texts that people read about remessas: masked Pix keys, the summary by casa, the
 * payment timeline and the comprovante. The fixtures hold only the fields each case needs, with
 * casts to fill the types.
 */
import { expect, it } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { papelDoComprovante, quemPagou } from './comprovante'
import { linhaDoTempoDoPagamento, mascararChavePix } from './linhaDoTempo'
import { resumoPorCasa } from './resumoPorCasa'

// An email keeps two letters before the @, a phone its last four digits, and another key three
// characters at each end. The 13 digits of the phone give nine asterisks and four digits, without
// the plus sign.
it.each([
  ['', '—'],
  ['ana@casa.com', 'an*@casa.com'],
  ['+5511987654321', '*********4321'],
  ['7f3a-91c2', '7f3***1c2'],
])('a chave %j aparece como %s', (chave, vista) => expect(mascararChavePix(chave)).toBe(vista))

it('diz as casas e as noites de um lote', () => {
  const item = (data: string, localNome: string) => ({ data, localNome, valorCentavos: 100 })
  expect(resumoPorCasa([]).rotuloLongo).toBe('Sem diárias identificadas neste lote.')
  // The nights go in reversed, so this also proves the sorting.
  expect(resumoPorCasa([item('2026-11-02', 'Arena'), item('2026-11-01', 'Arena')]).rotuloLongo).toBe(
    'Diárias de Arena, nas noites de 01/11 e 02/11.',
  )
  const duas = resumoPorCasa([item('2026-12-31', 'Clube'), item('2027-01-01', 'Arena'), item('2027-01-02', 'Arena')])
  // Order follows month and day alone, hence 31/12 of 2026 comes after 01/01 of 2027. Three nights
  // are within the limit of four and are written out.
  expect(duas.rotuloCurto).toBe('2 casas · 01/01, 02/01 e 31/12')
  // Arena comes first with 2 diárias against 1, worth 2 × 100 centavos.
  expect(duas.casas[0]).toMatchObject({ nome: 'Arena', diarias: 2, centavos: 200 })
})

it('conta as duas remessas de uma diária, e quem a devolveu só uma vez', () => {
  // Each remessa links its own label to the same diária: R1 for NSA 1, R2 for NSA 2.
  const remessa = (nsa: number, outra: Partial<RemessaDeEvento>) =>
    ({ id: `r${nsa}`, nsa, data: '2026-11-10', presencaIds: ['p'], vinculos: { [`R${nsa}`]: 'p' }, ...outra }) as never
  const presenca = {
    id: 'p',
    pagamento: 'pago',
    pagamentoConfirmadoPeloBanco: true,
    pagoEm: '2026-11-12T12:00:00Z',
  } as PresencaDeEvento
  const itens = linhaDoTempoDoPagamento(presenca, [
    remessa(1, { status: 'cancelada', criadoEm: '2026-11-08T12:00:00Z' as never }),
    remessa(2, { status: 'paga', criadoEm: '2026-11-09T12:00:00Z' as never }),
  ])
  expect(itens.map(({ texto }) => texto)).toEqual([
    'Entrou na remessa NSA 1 (pagamento em 10/11/2026) · Pix R1',
    'Entrou na remessa NSA 2 (pagamento em 10/11/2026) · Pix R2',
    'Paga — confirmada pelo banco',
    'A remessa NSA 1 foi cancelada',
  ])
})

it.each([
  ['a da conta de que saiu', '11444777000161', 'atalaia'],
  ['nenhuma, se quem o imprime não vê essa', '11222333000181', undefined],
  ['a dos papéis dos eventos, no que se pagou por fora', undefined, 'eventos'],
])('a empresa do comprovante é %s', (_, cnpjPagador, id) => {
  // The CNPJ is punctuated here and bare in the cases above, so the match must ignore punctuation.
  const empresas = [{ id: 'eventos' }, { id: 'atalaia', cnpj: '11.444.777/0001-61' }] as Empresa[]
  // The third argument is the fallback for payments without cnpjPagador. A CNPJ that matches
  // nothing gives undefined, not the fallback.
  expect(quemPagou({ cnpjPagador }, empresas, empresas[0]!)?.id).toBe(id)
})

it('o comprovante só traz o que saiu por aquela remessa', () => {
  const diaria = (id: string, localNome: string, mais: Partial<PresencaDeEvento>) =>
    ({ id, localNome, data: '2026-11-02', prestadorId: id, prestadorNome: id, diariaCentavos: 100, ...mais }) as const
  const papelDe = (id: string, status: RemessaDeEvento['status'], ...diarias: ReturnType<typeof diaria>[]) =>
    papelDoComprovante({
      remessa: { id, status, presencaIds: diarias.map(um => um.id), vinculos: {} } as unknown as RemessaDeEvento,
      presencas: new Map(diarias.map(uma => [uma.id, uma as PresencaDeEvento])),
      prestadores: new Map(),
      marca: { empresa: 'Norte', cor: '#000000' } as never,
      contaQuePaga: '',
    })
  const ana = diaria('Ana', 'Arena', { pagamento: 'pago', remessaId: 'r2' })
  const rui = diaria('Rui', 'Clube', { pagamento: 'em_remessa', remessaId: 'r2' })
  const bia = diaria('Bia', 'Salão', { pagamento: 'pendente', remessaId: null })
  // Ana was paid through r2 and Bia is in no remessa, so r1 has nothing to show.
  expect(papelDe('r1', 'cancelada', ana, bia)).toBeNull()
  const paga = papelDe('r2', 'paga', ana, bia)
  expect(paga).toContain('Diárias de Arena, na noite de 02/11.')
  // Bia is listed in the remessa but not paid by it, and a single row needs no total.
  expect(paga).not.toMatch(/Salão|a confirmar|>Total</)
  expect(papelDe('r2', 'gerada', ana, rui)).toMatch(/>Total<[\s\S]*a confirmar/)
  // Rui now waits in r2, yet remessaQueJaPagou says r1 paid him, so the cancelled r1 still yields
  // a comprovante with his casa.
  const pagaPeloBanco = papelDe('r1', 'cancelada', { ...rui, remessaQueJaPagou: 'r1' }, ana)
  expect(pagaPeloBanco).toMatch(/Cancelada[\s\S]*Diárias de Clube/)
  expect(pagaPeloBanco).not.toContain('a confirmar')
})
