/*
 * Checks deadlines against the rows the Base supplies by default, so a changed rule there can
 * break these tests as well as changed code. The first table goes from raw entrada through
 * fatoDeUmEvento to prazoDoFato; the second swaps the dismissal rule to prove that the date comes
 * from it. The others cover the day count and the monthly list of people.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { fichaPronta } from '../admissao/paraTestes'
import type { EventoEsocial } from '../tipos'
import { contagemDoPrazo } from './contagemDoPrazo'
import { fatoDeUmEvento } from './fatoDeUmEvento'
import { CHAVES_DOS_PRAZOS, prazoDoFato } from './prazoDoFato'
import { prazosDeAdmissaoEDesligamento } from './prazosDeAdmissaoEDesligamento'

const afastamento = (codMotAfast: string, fim: string | null, mais: object = {}, origem = 'ausencia') => ({
  inicio: { dtIniAfast: '2026-07-01', codMotAfast, ...mais },
  fim: fim && { dtTermAfast: fim },
  origem,
})
const MESMA = { infoMesmoMtv: 'S' }

// Each expected string joins the filled parts of the result: day, case, the word suposto, the
// payroll month, or the reason there is no day. 2026-08-17 appears because 15 August 2026 is a
// Saturday. A leave from 1 to 15 July is short, while one to the 16th is long and due that day;
// escala_zerada makes even a two-day leave long.
test.each([
  ['S-2200', { contrato: { dtAdm: '2026-07-06' } }, '2026-07-05 admissao'],
  ['S-2200', { sucessao: { tpAdmissao: '2', dtTransf: '2026-07-01' } }, '2026-08-17 admissao_transferencia'],
  ['S-2299', { dtDeslig: '2026-07-03' }, '2026-07-13 desligamento suposto'],
  ['S-2299', { dtDeslig: '2026-08-03', mtvDeslig: '11' }, '2026-09-15 desligamento_transferencia'],
  ['S-2206', { dtAlteracao: '2026-08-03' }, '2026-09-15 alteracao_contratual 2026-08'],
  ['S-2206', { dtAlteracao: '2026-09-04', dscAlt: 'PRORROGAÇÃO' }, '2026-09-08 prorrogacao_contrato'],
  ['S-2230', afastamento('15', '2026-07-30'), '2026-08-17 afastamento_demais'],
  ['S-2230', afastamento('01', '2026-07-15'), '2026-08-17 afastamento_trabalho_ate_15_dias'],
  ['S-2230', afastamento('03', '2026-07-16'), '2026-07-16 afastamento_acima_de_15_dias'],
  ['S-2230', afastamento('03', '2026-07-02', {}, 'escala_zerada'), '2026-07-16 afastamento_acima_de_15_dias'],
  ['S-2230', afastamento('03', null, MESMA), '2026-07-01 afastamento_recaida_apos_auxilio suposto'],
  ['S-2230', afastamento('03', '2026-07-08', MESMA), '2026-07-01 afastamento_mesma_doenca_em_60_dias suposto'],
  ['S-2230', { fim: { dtTermAfast: '2026-07-31' } }, '2026-09-15 afastamento_termino'],
  ['S-1200', {}, 'evento sem prazo contado do fato (o prazo é o do mês ou o do cadastro)'],
  ['S-2205', { dtAlteracao: '2026-02-30' }, 'falta a data do fato (nem o dia nem o mês chegaram)'],
])('%s %j', (codigo, entrada, esperado) => {
  // No competencia is passed, so an unreadable date leaves nothing to count from.
  const { dia, caso, suposto, antesDaFolha, semPrazo } = prazoDoFato(fatoDeUmEvento({ codigo, entrada }))
  expect([dia, caso, suposto && 'suposto', antesDaFolha, semPrazo].filter(Boolean).join(' ')).toBe(esperado)
})

// With the event's day as day 1, ten days from 2026-07-03 end on Sunday the 12th: prorroga moves
// to Monday, antecipa to Friday, and no instruction leaves it there with semRegra true. A count of
// 1 is the event's own day.
test.each([
  [{ dias: 10, diaNaoUtil: 'prorroga' }, '2026-07-13', false],
  [{ dias: 10, diaNaoUtil: 'antecipa' }, '2026-07-10', false],
  [{ dias: 10 }, '2026-07-12', true],
  [{ dias: 1 }, '2026-07-03', false],
])('a regra da base manda: %j', (regra, dia, semRegra) => {
  const valor = { tipoPrazo: 'dias_corridos_do_evento', ...regra }
  // Only valor is replaced; the key and the citation stay, so norma must survive the new rule.
  const linhas = fonteDaBase().linhas.map(uma =>
    uma.chave === CHAVES_DOS_PRAZOS.desligamento ? { ...uma, valor } : uma,
  )
  const norma = expect.stringContaining('S-2299')
  expect(prazoDoFato({ codigo: 'S-2299', dia: '2026-07-03' }, linhas)).toMatchObject({ dia, semRegra, norma })
  expect(prazoDoFato({ codigo: 'S-2299', dia: '2026-07-03' }).url).toMatch(/^https:/)
})

test('a contagem', () =>
  expect(
    ['2026-07-11', '2026-07-10', '2026-07-08', ''].map(hoje =>
      contagemDoPrazo({ dia: '2026-07-10', semPrazo: null }, hoje),
    ),
  ).toEqual([
    { texto: 'venceu em 10/07/2026 (há 1 dia)', dias: -1, estado: 'atrasado' },
    { texto: 'vence hoje (10/07/2026)', dias: 0, estado: 'hoje' },
    { texto: 'vence em 10/07/2026 (2 dias)', dias: 2, estado: 'perto' },
    { texto: 'prazo: não calculado', dias: null, estado: 'sem_prazo' },
  ]))

// With today at 2026-03-05, -4 means due on 1 March, and the dismissal of the 3rd is due on the
// 13th, 8 days on. The person aceita drops out because acceptance beats the draft; readmitida
// stays because the accepted event carries 7, the number of the earlier contract. In producao,
// migrada is hidden by admissaoNoGoverno.
test('quem entrou ou saiu no mês e o governo ainda não aceitou', () => {
  const funcionarios = [
    fichaPronta({ id: 'saiu', admissao: '2020-01-01', desligamentoEm: '2026-03-03' }),
    fichaPronta({ id: 'migrada', nome: 'Bia' }, { admissaoNoGoverno: {} }),
    ...['aceita', 'recusada'].map(id => fichaPronta({ id })),
    fichaPronta({ id: 'estagio', vinculo: 'Estagiário' }),
    fichaPronta({
      id: 'readmitida',
      contratosAnteriores: [{ admissao: '2020-01-01', desligamentoEm: '2025-12-30', matricula: '7' }],
    }),
  ]
  function em(ambiente: 'producao' | 'restrita') {
    const evento = (funcionarioId: string, situacao: EventoEsocial['situacao'], matricula = '') => ({
      id: situacao,
      codigo: 'S-2200',
      ambiente,
      situacao,
      referencia: { funcionarioId, matricula },
    })
    const eventos = [
      evento('aceita', 'aceito'),
      evento('aceita', 'rascunho'),
      evento('recusada', 'rejeitado'),
      evento('readmitida', 'aceito', '7'),
    ]
    const mes = { ambiente, empresaId: 'norte', competencia: '2026-03', hoje: '2026-03-05', eventos, funcionarios }
    return prazosDeAdmissaoEDesligamento(mes).map(
      ({ funcionarioId, estado, dias }) => `${funcionarioId} ${estado} ${dias}`,
    )
  }
  expect(em('producao')).toEqual(['recusada recusado -4', 'readmitida sem_evento -4', 'saiu sem_evento 8'])
  expect(em('restrita')).toContain('migrada sem_evento -4')
})
