/*
 * Checks the warnings that close the impact summary: contracts a company-wide decision does not
 * reach, and withholding values left as they were when the regime changes. Values are built by
 * hand, chained as they would be after publication, and compared by the exact text that follows
 * the fixed sentence about invoices.
 */
import { expect, test } from 'vitest'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { encadear } from '@/data/contador/vigencia'
import type { RegistroNoAlcance } from '../trava/camposDoRegistro'
import { impactoDaTroca } from './impacto'

const [ISS, PCC, REGIME] = ['retencao.sofre.iss', 'retencao.sofre.pcc', 'cnpj.regime_tributario']
const HOJE = '2026-03-10'

/**
 * Grows with each value made, which gives distinct ids and makes a value built later count as a
 * later publication.
 */
let seq = 0
const valor = (chave: string, valor: unknown, resto: object = {}) =>
  ({
    id: `v${++seq}`,
    loteId: `l${seq}`,
    seq,
    chave,
    valor,
    empresaId: 'sul',
    escopo: { tipo: 'cnpj', id: 'sul' },
    dimensoes: {},
    vigencia: { inicio: '2026-01-01', fim: null },
    situacao: 'publicado',
    origem: 'manual',
    ...resto,
  }) as ValorDoContador
const herdado = { origem: 'herdado' }
const doContrato = (id: string) => ({ escopo: { tipo: 'contrato', id } })
/**
 * Begins after HOJE, so the effect has to be judged on 1 April and not today.
 */
const emAbril = { vigencia: { inicio: '2026-04-01', fim: null } }

/**
 * Contracts are active unless the case says otherwise, because `um` is spread after the default
 * status.
 */
function avisos(antes: ValorDoContador[], novos: ValorDoContador[], contratos: RegistroNoAlcance['registro'][] = []) {
  const alvos = contratos.map(
    (um): RegistroNoAlcance => ({
      alcance: 'contratos',
      empresaId: 'sul',
      registro: { status: 'Ativo', ...um },
    }),
  )
  const { resumo } = impactoDaTroca(
    { antes, novos, depois: encadear([...antes, ...novos]), desfeitos: [] },
    alvos,
    HOJE,
  )
  // Leaves what comes after the fixed sentence: an empty string when there is no warning,
  // otherwise text with the joining space in front, which is why the expected sentences begin with
  // one.
  return resumo.split('Faturas já emitidas ficam como estão.')[1]
}

const NUMEROS = ['014', '022', '030', '031', '032']
const contratos = NUMEROS.map(numero => ({ id: `c${numero}`, numero }))
/**
 * Inherited values set on the contracts themselves; 'fechado' points at the closed contract added
 * in the test.
 */
const herdaram = (quais: string[], iss: boolean) =>
  quais.map(numero => valor(ISS, iss, { ...doContrato(`c${numero}`), ...herdado }))
const frase = (nomes: string) => ` Não chega ao que já se herdou e ninguém conferiu: ${nomes}.`

// Columns: case, values already there, the new value and the expected warning. With five
// contracts, three are named and the rest become "e mais 2". No warning comes out when the
// inherited value is the same, when the accountant decided the contract's value, when the contract
// is closed, or when the new value is itself inherited.
test.each<[string, ValorDoContador[], ValorDoContador, string]>([
  ['o que herdou outra coisa', herdaram(['014', '022'], true), valor(ISS, false), frase('Contrato 014, Contrato 022')],
  ['também do que só começa depois', herdaram(['014'], true), valor(ISS, false, emAbril), frase('Contrato 014')],
  [
    'os primeiros de muitos',
    herdaram(NUMEROS, true),
    valor(ISS, false),
    frase('Contrato 014, Contrato 022, Contrato 030 … e mais 2'),
  ],
  ['e não o que herdou o mesmo', herdaram(['014'], false), valor(ISS, false), ''],
  ['nem o que o contador decidiu', [valor(ISS, true, doContrato('c014'))], valor(ISS, false), ''],
  ['nem o que já acabou', herdaram(['fechado'], true), valor(ISS, false), ''],
  ['e a linha de base como veio não decide nada', herdaram(['014'], true), valor(ISS, false, herdado), ''],
])('a prévia do que se decide para a empresa diz a que contratos não chega: %s', (_, antes, novo, aviso) =>
  expect(avisos(antes, [novo], [...contratos, { id: 'cfechado', status: 'Encerrado' }])).toBe(aviso),
)

test('a prévia de outro regime conta as retenções decididas que ficam como estão', () => {
  // Two of these count on 1 April: the company's PCC and c014's ISS. The inherited ISS was not
  // decided by anyone, c022's ends on 31 March, and the FPAS is not a withholding.
  const antes = [
    valor(REGIME, 'presumido'),
    valor(PCC, true),
    valor(ISS, true, doContrato('c014')),
    valor(ISS, true, herdado),
    valor(ISS, true, { ...doContrato('c022'), vigencia: { inicio: '2026-01-01', fim: '2026-03-31' } }),
    valor('cnpj.fpas', '515'),
  ]
  const simples = valor(REGIME, 'simples', emAbril)
  const conferir = (valores: string) =>
    ` O que já se publicou das retenções não muda com o regime: confira ${valores} em Retenções e em Contratos.`
  expect(avisos(antes, [simples])).toBe(conferir('2 valores'))
  // Publishing PCC along with the regime takes it off the list: the new value belongs to the batch
  // and the old one ends before April, so just c014 is left.
  expect(avisos(antes, [simples, valor(PCC, false, emAbril)])).toBe(conferir('1 valor'))
  // Publishing the same regime again changes nothing, so there is nothing to check.
  expect(avisos(antes, [valor(REGIME, 'presumido', emAbril)])).toBe('')
})
