/*
 * Checks what happens when a sheet is imported again with hours that differ from the ones already
 * stored. A small importer builds the sheet, runs the preview and hands back the punches the
 * person ends up with, so one import's result can feed the next. Days whose hours contradict the
 * stored ones must stay as they were and be listed, while files that just bring missing punches
 * must go in. The last test carries the result through payroll down to the net pay.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { resumirDias } from '@/escalas/batidas/turnosDeBatidas'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { calcularPessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import type { Batida } from '../../tipos'
import { idDaImportada } from './batidaImportada'
import { lerPlanilhaDeBatidas } from './planilhaDeBatidas'
import { avaliadorDaImportacao, separarPorDono } from './previaDaImportacao'

const ANA: Partial<Funcionario> & { id: string } = { id: 'ana', nome: 'Ana', cpf: '111', empresaId: 'e1' }
const NOVEMBRO = { de: '2026-11-01', ate: '2026-11-30', agora: new Date('2026-12-01T12:00:00Z') }
const QUATRO = 'Entrada;Saída Almoço;Retorno Almoço;Saída'
const DIA = '2026-11-10'

/**
 * The hours are the cells under the headings, split by semicolons; an empty cell is a punch that
 * the sheet doesn't have.
 */
type Linha = [dia: Dia, horas: string]

/** O que a página mostra, e as batidas com que a pessoa fica depois de importar. */
function importar(pontos: readonly Batida[], horarios: string, linhas: Linha[], fechada = false) {
  const planilha = [`Data;CPF;${horarios}`, ...linhas.map(([dia, horas]) => `${diaBr(dia)};111;${horas}`)]
  const { donos } = separarPorDono(lerPlanilhaDeBatidas(planilha.map(linha => linha.split(';'))), [ANA as Funcionario])
  const previa = avaliadorDaImportacao({ ...NOVEMBRO, pontos, folhaFechada: () => fechada })(donos[0]!)
  // Corrections are matched to stored punches by id, so idDaImportada must give the stored id even
  // though the type differs; otherwise the old type would stay.
  const novoTipo = new Map(previa.acertam.map(batida => [idDaImportada(batida), batida.tipo]))
  const ficam = pontos.map(batida => ({ ...batida, tipo: novoTipo.get(batida.id) ?? batida.tipo }))
  const novas = previa.entram.map((batida): Batida => ({ ...batida, id: idDaImportada(batida), metodo: 'importado' }))
  return { previa, pontos: [...ficam, ...novas] }
}

const trabalhadas = (pontos: readonly Batida[]) =>
  resumirDias(pontos).map(({ trabalhadoMin, batidaFaltando }) => [trabalhadoMin / 60, batidaFaltando])

const INTEIRO = '08:00;12:00;13:00;17:00'
test.each([
  ['a volta do almoço', INTEIRO, '08:00;12:00;14:00;17:00'],
  ['o almoço inteiro, uma hora mais tarde', INTEIRO, '08:00;13:00;14:00;17:00'],
  ['a entrada', INTEIRO, '08:40;12:00;13:00;17:00'],
  ['a saída, para mais tarde', INTEIRO, '08:00;12:00;13:00;19:00'],
  ['a saída, para a hora em que voltava do almoço', INTEIRO, '08:00;13:00;;'],
  ['a entrada, importada com o dia por acabar', '08:00;12:00;;', '08:40;12:00;13:00;17:00'],
  ['a entrada, quando ainda só havia ela', '08:00;;;', '08:40;12:00;13:00;17:00'],
])('no outro relógio corrigiu-se %s: fica o dia de antes, e os outros entram', (_, antes, depois) => {
  const { pontos } = importar([], QUATRO, [[DIA, antes]])
  // The 11th goes in the same file to show that one refused day doesn't hold back the rest: its
  // punches are the 4, and it is the 1, in the preview below.
  const corrigido = importar(pontos, QUATRO, [
    [DIA, depois],
    ['2026-11-11', INTEIRO],
  ])
  expect(corrigido.previa).toMatchObject({ batidas: 4, dias: 1, acertam: [], comOutrasHoras: [DIA] })
  expect(new Set(corrigido.previa.naoEntram)).toEqual(new Set(['outras-horas']))
  expect(trabalhadas(corrigido.pontos)).toEqual([...trabalhadas(pontos), [8, undefined]])
})

test.each<[string, [horarios: string, horas: string][]]>([
  [
    'o arquivo que cresce durante o dia',
    [
      [QUATRO, '08:00;;;'],
      [QUATRO, '08:00;12:00;;'],
      [QUATRO, '08:00;12:00;13:00;'],
      [QUATRO, INTEIRO],
    ],
  ],
  [
    'a volta do almoço, que faltava',
    [
      [QUATRO, '08:00;12:00;;17:00'],
      [QUATRO, INTEIRO],
    ],
  ],
  [
    'o relógio do refeitório, e outra vez o da portaria',
    [
      [QUATRO, '08:00;;;17:00'],
      [QUATRO, ';12:00;13:00;'],
      [QUATRO, '08:00;;;17:00'],
    ],
  ],
  [
    'o do refeitório primeiro, que só tem as colunas do almoço',
    [
      ['Saída Almoço;Retorno Almoço', '12:00;13:00'],
      ['Entrada;Saída', '08:00;17:00'],
    ],
  ],
  [
    'a tarde, noutro relógio',
    [
      ['Entrada;Saída', '08:00;12:00'],
      ['Entrada;Saída', '13:00;17:00'],
    ],
  ],
])('não corrige nada, e entra: %s', (_, arquivos) => {
  // What one file leaves is what the next one meets, so the order in the table matters.
  let pontos: Batida[] = []
  for (const [horarios, horas] of arquivos) {
    const importado = importar(pontos, horarios, [[DIA, horas]])
    expect(importado.previa.comOutrasHoras).toEqual([])
    pontos = importado.pontos
  }
  expect(trabalhadas(pontos)).toEqual([[8, undefined]])
})

test('a hora que o DP já corrigiu ou tirou aqui não se compara com a do arquivo, e a folha fechada continua a ser o motivo', () => {
  const { pontos } = importar([], QUATRO, [[DIA, '08:00;12:00;13:00;']])
  const tirada = { desconsiderada: { por: 'RH', em: '' } }
  // 16:30 UTC is 13:30 local, so the manual change moved the 13:00 return; the other change
  // discards it. Either way 14:00 and 17:00 enter as the 2 punches.
  for (const mudanca of [{ metodo: 'manual' as const, data: `${DIA}T16:30:00.000Z` }, tirada]) {
    const corrigidos = pontos.map(batida => (batida.tipo === 'Retorno Almoço' ? { ...batida, ...mudanca } : batida))
    const { previa } = importar(corrigidos, QUATRO, [[DIA, '08:00;12:00;14:00;17:00']])
    expect(previa).toMatchObject({ batidas: 2, comOutrasHoras: [] })
  }
  // With the payroll closed, 14:00 and 17:00 are refused for that reason, and the day isn't listed
  // as having other hours although 13:00 became 14:00.
  const { previa } = importar(pontos, QUATRO, [[DIA, '08:00;12:00;14:00;17:00']], true)
  expect(previa).toMatchObject({
    naoEntram: ['existe', 'existe', 'folha-fechada', 'folha-fechada'],
    comOutrasHoras: [],
  })
})

test('dez voltas do almoço corrigidas depois de importado o mês não pagam horas que ninguém trabalhou', () => {
  const feriados = ['2026-11-02', '2026-11-20']
  // Sunday is 0 and Saturday 6, and both give 0 after % 6, so weekends drop out. A bare date is
  // parsed as midnight UTC, hence getUTCDay. Without the two holidays, 19 days remain.
  const dias = diasDoMes('2026-11').filter(dia => !feriados.includes(dia) && new Date(dia).getUTCDay() % 6)
  const { pontos } = importar(
    [],
    QUATRO,
    dias.map(dia => [dia, INTEIRO]),
  )
  const corrigido = importar(
    pontos,
    QUATRO,
    dias.map((dia, i) => [dia, i < 10 ? '08:00;12:00;14:00;17:00' : INTEIRO]),
  )
  expect(corrigido.previa.comOutrasHoras).toEqual(dias.slice(0, 10))
  const colecoes: Record<string, object[]> = {
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [{ ...ANA, admissao: '2024-03-04', vinculo: 'CLT - Prazo Indeterminado', salarioCentavos: 220_000 }],
    escalas: [
      {
        funcionarioId: 'ana',
        postoId: 'p',
        status: 'Ativo',
        tipoJornada: '5x2',
        horaEntrada: '08:00',
        horaSaida: '17:00',
        intervaloMin: 60,
      },
    ],
    pontos: corrigido.pontos,
  }
  // The index is the id just for rows that have none, such as the escala; a row's own id wins
  // because it is spread later.
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []).map((dados, i) => ({ id: `${i}`, ...dados }) as T)
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-11', empresaId: 'e1', hoje: '2026-12-01' })
  // In centavos: 2,026.31 net on a salary of 2,200.00.
  expect(calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!).r.liquido).toBe(202_631)
})
