import { empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { afterEach, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { mesAnterior } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { presencaAoVivo } from '../conferir/presenca/presencaAoVivo'
import { contarExcecoes, excecoesJornada } from '../frequencia/excecoes'
import { jornadaParaFrequencia } from '../frequencia/jornada'
import type { Ponto } from '../tipos'

afterEach(() => void vi.useRealTimers())

test.each(['2026-03-01', '2026-11-30'])('em %s, os exemplos têm as seis exceções e os dois almoços', async hoje => {
  const acervo = await empresaGrande(1, hoje)
  const lotacoes = lotacaoAtivaPorPessoa(acervo('escalas'))
  const pessoas = acervo<Funcionario>('funcionarios').map(p => ({
    ...p,
    ...jornadaParaFrequencia(lotacoes.get(p.id), p),
  }))
  const de = `${mesAnterior(hoje.slice(0, 7))}-01`
  expect(
    contarExcecoes(excecoesJornada({ pontos: acervo<Ponto>('pontos'), pessoas, de, ate: hoje, hoje })),
  ).toHaveLength(6)
  expect(pessoas.some(({ almocoAutomatico }) => almocoAutomatico)).toBe(true)
  expect([...lotacoes.values()].some(({ almocoFixo }) => almocoFixo)).toBe(true)
})

test('às três da manhã também há quem se atrasou, quem falta e quem bateu longe do posto', async () => {
  const hoje = '2026-12-28'
  const agora = new Date(`${hoje}T03:10:00-03:00`)
  vi.useFakeTimers({ now: agora, toFake: ['Date'] })
  const acervo = await empresaGrande(1, hoje)
  const pontos = acervo<Ponto>('pontos')
  const { geral } = presencaAoVivo({
    clientes: [],
    postos: acervo('postos'),
    funcionarios: acervo('funcionarios'),
    escalas: acervo('escalas'),
    ocorrencias: acervo('ocorrencias'),
    ajustes: acervo('frequencia_ajustes'),
    pontos,
    hoje,
    agora,
  })
  expect(geral).toMatchObject({ chegaramAtrasados: 1, faltando: 1 })
  const deHoje = pontos.filter(({ data }) => data >= limitesDoPeriodo({ de: hoje, ate: hoje }).de)
  expect(deHoje.some(({ geolocalizacao }) => geolocalizacao === 'Fora do Raio')).toBe(true)
})
