/*
 * Checks the demonstration data against the rules the screens use. Documents are generated for a
 * fixed day, folded by id into typed records and passed through the same functions that build
 * lines, alerts and undo plans. The untouched set must raise no alert, planted mistakes must raise
 * theirs, and a stored batch must be fully reversible. A second set, generated for January, is
 * read on two past days to check the change of jornada and the clock-outs that go with it.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Ponto } from '@/ponto/tipos'
import { ESCALA_ESPECIAL } from '../jornada/familiaDaEscala'
import { jornadaNaData } from '../jornada/jornadaPorData'
import type { Lotacao, LoteDeEscala, Posto } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { alertasDasEscalas } from './alertas'
import { montarCadastros } from './cadastros'
import { linhasDeEscala } from './listaDeEscalas'
import { planoDeDesfazerLote } from './planoDeDesfazer'

const HOJE = '2027-03-01'
const deHoje = await demonstracaoDe(HOJE)

/**
 * Documents with the same id are merged in order, later fields winning, and the result keeps the
 * first one's position. The copy is shallow: replacing a field on a record stays in that record,
 * while changing a nested object in place also reaches `deHoje`.
 */
function ler<T extends { id: string }>(procurada: string, documentos = deHoje): T[] {
  const porId = new Map<string, object>()
  for (const { colecao, id, dados } of documentos)
    if (colecao === procurada) porId.set(id, { ...porId.get(id), ...dados, id })
  return [...porId.values()] as T[]
}

function titulos(escalas: Lotacao[], postos: Posto[], pessoas: Funcionario[], semDono: number): string[] {
  const cadastros = montarCadastros({ escalas, pessoas, postos, clientes: [] })
  const expedientes = expedientesDosPostos({ postos, config: null })
  const linhas = linhasDeEscala(escalas, cadastros, HOJE, expedientes)
  const alertas = alertasDasEscalas({ linhas, cadastros, expedientes, hoje: HOJE, podeZerar: true, semDono })
  return alertas.map(({ titulo }) => titulo)
}

test('as escalas de exemplo não têm nada a corrigir, e cada engano traz o seu alerta', () => {
  const [escalas, postos, pessoas] = [ler<Lotacao>('escalas'), ler<Posto>('postos'), ler<Funcionario>('funcionarios')]
  // Has to run before the edits below, which change these same records.
  expect(titulos(escalas, postos, pessoas, 0)).toEqual([])

  const equipeDe = (posto: string) => escalas.filter(l => l.postoNome === posto && l.status === 'Ativo')
  const [brigada] = equipeDe('Brigada da Torre')
  const [portao] = equipeDe('Portão dos Alunos')
  // Edits the second active member of the team, so the first stays intact as the reference whose
  // `diaBase` is copied to put two people on the same cycle.
  const errar = (posto: string, engano: Partial<Lotacao>) => Object.assign(equipeDe(posto)[1]!, engano)
  errar('Catracas', { diaBase: '' })
  errar('Lobby', { tipoJornada: ESCALA_ESPECIAL, diasFolga: [] })
  errar('Guarita de Caminhões', { horaEntrada: '07:00', horaSaida: '07:00' })
  errar('Brigada da Torre', { diaBase: brigada!.diaBase })
  errar('Portão dos Alunos', { diaBase: portao!.diaBase })
  errar('Arquibancadas', { status: 'Inativo' })
  const previstosDe = (nome: string) => postos.find(posto => posto.nome === nome)!
  previstosDe('Horto').previstos = []
  previstosDe('Atendimento ao Público').previstos![0]!.funcao = 'Atendente'
  const { funcionarioId } = equipeDe('Garagem')[0]!
  pessoas.find(({ id }) => id === funcionarioId)!.status = 'Afastado'
  // Nine edits plus `semDono` at 4 make ten changes but eleven distinct titles, so changes and
  // alerts do not pair one to one.
  expect(new Set(titulos(escalas, postos, pessoas, 4)).size).toBe(11)
})

test('o último lote desfaz-se inteiro', () => {
  const cadastros = montarCadastros({
    escalas: ler('escalas'),
    pessoas: ler('funcionarios'),
    postos: ler('postos'),
    clientes: [],
  })
  expect(planoDeDesfazerLote(ler<LoteDeEscala>('escalas_lotes')[0]!, cadastros, HOJE).restaurar).toHaveLength(4)
})

test('a limpeza deixa o 6x1 no dia em que a lei muda, e bate cada dia pela escala dele', async () => {
  const emJaneiro = await demonstracaoDe('2027-01-04')
  const escalas = ler<Lotacao>('escalas', emJaneiro)
  const deSeisDias = escalas.filter(l => jornadaNaData(l, '2026-12-15').tipoJornada === '6x1')
  expect(deSeisDias.length).toBeGreaterThan(70)
  expect(escalas.filter(l => jornadaNaData(l, '2026-12-16').tipoJornada === '6x1')).toEqual([])

  const deManha = new Set(deSeisDias.flatMap(l => (l.horaEntrada === '06:00' ? l.funcionarioId : [])))
  const saidas = ler<Ponto>('pontos', emJaneiro).filter(p => p.tipo === 'Saída' && deManha.has(p.funcionarioId))
  // Compares ISO text, where T18:00 is three in the afternoon at UTC-3. A day without clock-outs
  // gives 0/0, and NaN fails both expectations, so missing data cannot pass.
  const saiuAntesDasTres = (dia: string) => {
    const doDia = saidas.filter(({ data }) => data.startsWith(dia))
    return doDia.filter(({ data }) => data < `${dia}T18:00`).length / doDia.length
  }
  expect(saiuAntesDasTres('2026-12-15')).toBeGreaterThan(0.9)
  expect(saiuAntesDasTres('2026-12-16')).toBeLessThan(0.1)
})
