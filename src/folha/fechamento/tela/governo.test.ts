import { expect, test } from 'vitest'
import type { CompetenciaDoEsocial } from '@/esocial/mes/competencia'
import { guiasDoMes } from '@/esocial/mes/guiasDoMes'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '@/esocial/tipos'
import { resultadoDeTeste } from '../../calculo/paraTestes'
import type { FolhaFechada } from '../../folhaFechada'
import { conferenciaEmCsv } from './conferenciaEmCsv'
import { passosDoMes } from './passosDoMes'
import { situacaoDoDecimoNoEsocial } from './situacaoDoDecimo'

const evento = (situacao: SituacaoDoEventoEsocial, resto: Partial<EventoEsocial> = {}): EventoEsocial => ({
  id: '',
  codigo: 'S-1200',
  competencia: '2026',
  empresaId: 'a',
  ambiente: 'producao',
  situacao,
  ...resto,
})
const decimo = (eventos: EventoEsocial[], hoje = '2026-12-01') =>
  situacaoDoDecimoNoEsocial({ ano: 2026, eventos, empresaId: 'a', ambiente: 'producao', executa: true, hoje })

test.each([
  ['2026-12-19', 'Prazo da folha do 13º no eSocial: 20/12/2026 (faltam 1 dia).'],
  ['2026-12-20', 'Prazo da folha do 13º no eSocial: 20/12/2026 — é hoje.'],
  ['2026-12-21', 'O prazo da folha do 13º no eSocial era 20/12/2026 — passou há 1 dia(s).'],
])('o prazo do 13º em %s', (hoje, frase) => expect(decimo([], hoje).avisoDoPrazo).toBe(frase))

test.each([
  [
    [evento('excluido'), evento('aceito', { ambiente: 'falso' }), evento('aceito', { competencia: '2026-12' })],
    'Nenhuma',
  ],
  [[evento('aceito'), evento('enviado'), evento('rejeitado'), evento('substituido')], 'Faltam 2 remuneração(ões)'],
  [[evento('aceito'), evento('na_fila', { codigo: 'S-1299' })], 'ainda está processando'],
  [[evento('aceito'), evento('aceito', { codigo: 'S-1299' })], 'está FECHADO'],
])('o ano não fecha no eSocial (%#)', (eventos, frase) => expect(decimo(eventos).podeFechar.motivo).toContain(frase))

test.each([
  [undefined, ['feito', 'feito']],
  [{ 'S-1200': 1, 'S-1210': 0 }, ['atencao', 'feito']],
  [{ 'S-1200': 0, 'S-1210': 2 }, ['feito', 'atencao']],
])('com tudo aceito e os retidos %j, os passos dos envios ficam %j', (retidos, estados) => {
  const registro = { situacao: 'aberta', retidos } as CompetenciaDoEsocial
  const eventos = [evento('aceito'), evento('aceito', { codigo: 'S-1210' })]
  const passos = passosDoMes({ fechamento: null, ambiente: 'producao', registro, eventos })
  expect(passos.slice(3, 5).map(({ estado }) => estado)).toEqual(estados)
})

test('a guia estimada soma o INSS que as férias já retiveram e abate o salário-família', () => {
  const ferias = { recibos: [], inssDoMesCentavos: 400, inssRetidoCentavos: 300, baseInssCentavos: 0, dias: 20 }
  const r = resultadoDeTeste({ inss: 100, inssPatronal: 1000, salarioFamilia: 65, ferias })
  expect(guiasDoMes({ folhaDoMes: { linhas: [{ r }] } as FolhaFechada }, null, '2026-01')?.guias).toMatchObject({
    origem: 'folha',
    dctfweb: { previdenciaCentavos: 1400, irrfCentavos: null, totalCentavos: 1335 },
  })
})

test('a planilha da conferência diz também quantos itens bateram', () => {
  const diferenca = {
    item: 'fgts',
    folhaCentavos: 1000,
    governoCentavos: 999,
    diferencaCentavos: -1,
    dentroDaTolerancia: true,
  }
  const csv = conferenciaEmCsv({
    trabalhador: { diferencas: [], conferidos: 8 },
    empresa: { diferencas: [diferenca], conferidos: 1 },
  })
  expect(csv.split('\n').slice(1)).toEqual([
    '"Por pessoa";"8 itens bateram";;;;;;',
    '"Empresa";"Empresa";"FGTS";"10,00";"9,99";"-0,01";"sim";""',
    '"Empresa";"1 itens bateram";;;;;;',
  ])
})
