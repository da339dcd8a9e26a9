import { empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { mesAnterior } from '@/data/calendario/dias'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { contarExcecoes, excecoesJornada } from '../frequencia/excecoes'
import { jornadaParaFrequencia } from '../frequencia/jornada'
import type { Ponto } from '../tipos'

test.each(['2026-03-01', '2026-11-30'])(
  'em %s, os exemplos têm as seis exceções e os dois almoços',
  async hoje => {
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
  },
  60_000,
)
