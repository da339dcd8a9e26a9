/*
 * Builds one example agreement per example company, with validity dates counted from `hoje`. The
 * company id picks its entry in `ACORDOS`, and the pay table adds each entry's difference to the
 * base salary found in `CARGOS`, so a change of base salary there moves these floors too.
 */
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { CARGOS, empresasDeExemplo, SERVICOS, VIGILANCIA } from './empresas'

/**
 * Each pair is a job and the cents above or below its base salary. Names stay in upper case
 * because `salarioDe` compares them with the upper-cased cargo name.
 */
const ACORDOS: Record<string, Pick<ConvencaoDaBiblioteca, 'nome' | 'categoria'> & { pisos: [string, number][] }> = {
  [VIGILANCIA]: {
    nome: 'Acordo de exemplo — Vigilância',
    categoria: 'vigilancia',
    pisos: [
      ['VIGILANTE', 0],
      ['VIGILANTE LÍDER', 32_000],
      ['VIGILANTE DE ESCOLTA ARMADA', 51_000],
      ['SUPERVISOR', -18_000],
      ['BOMBEIRO CIVIL', 9500],
    ],
  },
  [SERVICOS]: {
    nome: 'Acordo de exemplo — Asseio e conservação',
    categoria: 'asseio',
    pisos: [
      ['AUXILIAR DE SERVIÇOS GERAIS (ASG)', 0],
      ['PORTEIRO', 0],
      ['VIGIA', -4200],
      ['CONTROLADOR DE ACESSO', 3100],
      ['RECEPCIONISTA', 0],
      ['COPEIRA', 4000],
      ['JARDINEIRO', 21_000],
      ['LIMPADOR DE VIDROS', 27_000],
      ['ENCARREGADO DE LIMPEZA', 64_000],
    ],
  },
}

/**
 * Base for a job that matches no cargo: COPEIRA gets 162_190 + 4000 = 166_190 cents.
 */
const ABAIXO_DE_TODOS = 162_190
const salarioDe = (nome: string) =>
  CARGOS.find(cargo => cargo.nome.toUpperCase() === nome)?.salarioBaseCentavos ?? ABAIXO_DE_TODOS

/**
 * A biblioteca de convenções é de todos os ambientes: estes são acordos das empresas de exemplo, que não valem para
 * nenhuma outra.
 */
export const convencoesDeExemplo = (hoje: Dia): ConvencaoDaBiblioteca[] =>
  empresasDeExemplo(hoje).map(({ id, cnpj }) => {
    // A company returned by `empresasDeExemplo` without an entry in `ACORDOS` would throw here.
    const { nome, categoria, pisos } = ACORDOS[id]!
    return {
      id: `exemplo-${categoria}`,
      nome,
      categoria,
      tipo: 'act',
      empresaCnpj: cnpj.replace(/\D/g, ''),
      uf: 'RJ',
      vigenteDe: somarMeses(hoje, -5),
      vigenteAte: somarMeses(hoje, 19),
      dataBaseMes: '03',
      situacaoRegistro: 'assinada',
      alimentacao: { centavosPorDia: id === VIGILANCIA ? 3900 : 2600, descontoPct: 10, clausula: '' },
      tabelaDeFuncoes: pisos.map(([funcao, acima]) => ({ nome: funcao, centavos: salarioDe(funcao) + acima })),
    }
  })
