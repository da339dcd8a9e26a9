/*
 * Exercises the release steps of base lines, the key that admits an environment to a step, and the
 * way published lines override the embedded base. The linha helper supplies a confirmed global
 * line, and each test overrides just the fields it is about. The last test follows the whole path,
 * from published rows to a lookup by date and to the tax calendar.
 */
import { expect, test } from 'vitest'
import { agendaTributaria } from './agenda'
import { consultarBase } from './consulta'
import { chaveDoDegrau, linhasLiberadas } from './degraus'
import { baseComPublicadas, linhasGlobaisDaBase } from './fonte'
import type { LinhaDaBase } from './linhas'

const linha = (linhaId: string, campos: Partial<LinhaDaBase> = {}): LinhaDaBase => ({
  linhaId,
  chave: 'folha.salario_minimo',
  escopo: { tipo: 'global', id: null },
  valor: 1,
  unidade: 'centavos',
  vigencia: { inicio: '2026-01-01', fim: null, inicio_conferido: true, vale_sem_confirmacao_desde: null },
  situacao: 'confirmado',
  entraNoCalculo: true,
  base_legal: [],
  fontes: [],
  ...campos,
})
/**
 * The default start stays at 2026-01-01, so ate('2025-12-31') yields a line that ends before it
 * begins.
 */
const ate = (fim: string | null) => ({ ...linha('').vigencia, fim })

test('a chave do degrau é a mesma que o servidor grava', () => {
  // Fixed outputs pin the separators, the mixing and the base 36 padding. The accented sample also
  // pins hashing by UTF-16 unit, since UTF-8 bytes would give another key.
  expect(chaveDoDegrau('org_a', 'base__x')).toBe('1o6745fzi8i')
  expect(chaveDoDegrau('empresa-ação', 'linha 1')).toBe('1ycjcvxgwjc')
})

test('quem está no piloto vê a linha nova e o fim da antiga; os outros não veem nada mudar', () => {
  const antiga = linha('antiga')
  // This line already ends before the date that 'outra' would give it, so it must keep 2026-03-31:
  // a replacement may shorten a validity but not extend it.
  const jaFechada = linha('fechada', { vigencia: ate('2026-03-31') })
  const nova = linha('nova', {
    liberadaPara: 'piloto',
    degrauChaves: [chaveDoDegrau('piloto', 'nova')],
    fechaAoValerParaTodos: { linhaId: 'antiga', fimNovo: '2026-06-30' },
  })
  // A key joins environment and line id, so the one made for 'nova' would not open this line.
  const outra = linha('outra', {
    liberadaPara: 'ficticio',
    degrauChaves: [chaveDoDegrau('piloto', 'outra')],
    fechaAoValerParaTodos: { linhaId: 'fechada', fimNovo: '2026-06-30' },
  })
  const base = [antiga, jaFechada, nova, outra]
  expect(linhasLiberadas(base, 'comum')).toEqual([antiga, jaFechada])
  expect(linhasLiberadas(base, 'piloto').map(l => [l.linhaId, l.vigencia.fim])).toEqual([
    ['antiga', '2026-06-30'],
    ['fechada', '2026-03-31'],
    ['nova', null],
    ['outra', null],
  ])
  // The shortened line must be a copy. Changing the original would end it for environments outside
  // the pilot too.
  expect(antiga.vigencia.fim).toBeNull()
})

test('o que foi desfeito, termina antes de começar ou tem degrau desconhecido não chega a ninguém', () => {
  // The first three differ from a usable line in one point each, so each is dropped for its own
  // reason. The null checks that a malformed entry is skipped instead of throwing.
  const quebradas = [
    linha('desfeita', { desfeita: true }),
    linha('invertida', { vigencia: ate('2025-12-31') }),
    { ...linha('estranha'), liberadaPara: 'alguns' },
    null,
  ] as LinhaDaBase[]
  expect(linhasLiberadas(quebradas, 'comum')).toEqual([])
})

test('o que se publica corrige a base do aplicativo do dia em que começa em diante', () => {
  const publicada = (id: string, campos: Partial<LinhaDaBase>) => ({ ...linha(''), id, ...campos })
  const desde = (inicio: string) => ({ ...ate(null), inicio })
  const prazo = { tipoPrazo: 'dia_fixo', dia: 10, mesesDepois: 1, diaNaoUtil: 'antecipa' }
  const base = baseComPublicadas(
    linhasGlobaisDaBase(
      [
        publicada('minimo', { valor: 170_000, vigencia: desde('2026-01-01') }),
        publicada('fgts', {
          chave: 'agenda.fgts.mensal.recolhimento',
          unidade: 'tabela',
          valor: prazo,
          vigencia: desde('2026-06-01'),
        }),
        publicada('de-uma-empresa', { valor: 1, escopo: { tipo: 'cnpj', id: 'e1' } }),
      ],
      'comum',
    ),
  )
  const minimo = (data: string) => consultarBase({ chave: 'folha.salario_minimo', data }, base)
  // The day before the published start still gives the embedded 151_800, and from 2026-01-01 the
  // published 170_000 beats the embedded 162_100. The company line shares this key and start with
  // value 1, so it would show here if it leaked into the global base.
  expect([minimo('2025-12-31'), minimo('2026-01-01')]).toMatchObject([{ valor: 151_800 }, { valor: 170_000 }])
  const fgts = (mes: string) => agendaTributaria(mes, base.linhas).find(({ chave }) => chave.includes('fgts'))?.dia
  // April falls due in May, before the published line starts, and keeps day 20. May falls due in
  // June and takes day 10.
  expect([fgts('2026-04'), fgts('2026-05')]).toEqual(['2026-05-20', '2026-06-10'])
})
