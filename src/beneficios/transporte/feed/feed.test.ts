/*
 * Checks the path from the raw fare file to suggestions and on to the updated table, and the
 * wording of failures. The tests share one parsed sample and a fixed day, so results do not depend
 * on the clock.
 */
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import type { TarifaVt } from '../../tipos'
import { resumoDasTarifas } from '../tarifas'
import { mensagemDoErroDoFeed } from './erroDoFeed'
import { lerTarifasDoFeed } from './lerFeed'
import { aplicarSugestoesDeTarifa, sugerirTarifas } from './sugestoes'

const HOJE = '2026-06-01'
const AGORA = `${HOJE}T12:00:00.000Z`
/**
 * The sample mixes a byte order mark, a blank line, a comma inside quotes and price ahead of
 * fare_id. Six rows go in and four come out: 123 matches no mode and grátis is not a number.
 */
const LIDAS = lerTarifasDoFeed(
  '\uFEFFagency_id,price,fare_id\r\n"Rio, SMTR",4.70,BUC\r\n\r\n,5.00,BUC_2\n,"4.35",brt\n,15,BRT_EXEC\n,9.00,123\n,grátis,VLT',
  '{"BUC":300,"BUC_2":20,"brt":7,"BRT_EXEC":7}',
)
const onibus = (id: string, valorCentavos = 430): TarifaVt => ({ id, nome: id, modo: 'onibus', valorCentavos })

test('o preço de cada modo é o de mais linhas; no empate, o menor', () => {
  expect(LIDAS.map(({ nome }) => nome)).toEqual(['Ônibus municipal', 'Ônibus municipal', 'BRT', 'BRT Executivo'])
  // From 430 to 470 is 9.3%, rounded to 9. The two brt prices tie at 7 lines, so 435 beats 1500.
  expect(sugerirTarifas(LIDAS, [onibus('a')], HOJE, HOJE).sugestoes).toMatchObject([
    { modo: 'onibus', precoCentavos: 470, linhas: 300, variacaoPct: 9, suspeita: false, tarifaId: 'a' },
    { modo: 'brt', precoCentavos: 435, variacaoPct: 0, tarifaId: '' },
  ])
  // 470 against 900 is a fall of 48%, beyond the 25 tolerated either way.
  expect(sugerirTarifas(LIDAS, [onibus('a', 900)], HOJE, HOJE).sugestoes[0]?.suspeita).toBe(true)
  expect(sugerirTarifas(lerTarifasDoFeed('fare_id\nBUC'), [], HOJE, HOJE).erro).toContain('não trouxe tarifas')
})

// The rows sit on the limits: 90 days is still accepted, 91 needs a validity that covers today,
// and 366 is refused even with one.
test.each([
  [90, null, 'serve'],
  [91, HOJE, 'pede conferência'],
  [91, '2026-05-31', 'é recusado'],
  [366, HOJE, 'é recusado'],
])('o arquivo de %i dias, válido até %s, %s', (dias, validoAte, veredito) => {
  const { erro, exigeConferencia, sugestoes } = sugerirTarifas(LIDAS, [], somarDias(HOJE, -dias), HOJE, { validoAte })
  expect(erro ? 'é recusado' : exigeConferencia ? 'pede conferência' : 'serve').toBe(veredito)
  expect(sugestoes).toHaveLength(erro ? 0 : 2)
})

test('a linha tirada da prefeitura fica como está, e a nova não repete o id dela', () => {
  const importar = (tabela: TarifaVt[]) =>
    aplicarSugestoesDeTarifa(tabela, sugerirTarifas(LIDAS, tabela, HOJE, HOJE).sugestoes.slice(0, 1), AGORA)
  // Neither row has atualizaPeloFeed, so the price goes to a new row, and the taken id gets the
  // suffix -2. A second import finds that new row and changes nothing.
  const antes = [onibus('tar-onibus-470'), onibus('outra', 0)]
  const depois = importar(antes)
  expect(depois).toMatchObject([...antes, { id: 'tar-onibus-470-2', valorCentavos: 470, conferidoEm: HOJE }])
  expect(importar(depois)).toEqual(depois)
  expect(resumoDasTarifas(depois, HOJE)).toBe('3 tarifas · 1 sem valor · 2 para conferir o preço')
})

test.each([
  [{ code: 'unavailable', message: ' O site caiu. ' }, 'O site caiu.'],
  [
    { code: 'functions/deadline-exceeded', message: 'Deadline Exceeded' },
    'A prefeitura demorou demais para responder. Tente de novo em alguns minutos.',
  ],
  [
    { code: 'aborted', message: 'aborted' },
    'Não consegui buscar as tarifas agora (aborted). Tente de novo em alguns minutos.',
  ],
  [null, 'Não consegui buscar as tarifas agora. Tente de novo em alguns minutos.'],
])('a falha %j', (falha, texto) => expect(mensagemDoErroDoFeed(falha).texto).toBe(texto))
