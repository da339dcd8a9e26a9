/*
 * Builds the demonstration's risk records and post ledger. The ledger is not written by hand: each
 * sample lotação is replayed as a series of states, and every pair of neighbours goes through
 * contarMovimentos, the same function that counts real writes. Dates are relative to the day
 * given, so the sample ages with it.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Lotacao, MovimentoDoPosto, Posto, RiscoDoPosto, ValoresDoRisco } from '../tipos'
import { contarMovimentos } from './contarMovimentos'
import { arquivarRiscoDoPosto } from './riscoDoPosto'

/**
 * Needed for any line to appear: contarMovimentos returns null for a demo lotação written without
 * an author.
 */
const AUTOR = { uid: 'exemplo', nome: 'Departamento pessoal' }

/**
 * The report covers 365 days counting both ends: valid until 2025-12-31 means issued on
 * 2025-01-01, numbered LT-2025/0101. A zero percentage turns the other allowance on.
 */
function risco(insalubridadePct: number, agentes: string, validoAte: Dia): ValoresDoRisco {
  const emitidoEm = somarDias(validoAte, -364)
  const numero = `LT-${emitidoEm.slice(0, 4)}/${emitidoEm.slice(5).replace('-', '')}`
  const laudo = { numero, responsavel: 'Eng.ª Marta Queiroz', agentes, emitidoEm, validoAte }
  return { insalubridadePct, adicionalPericulosidade: !insalubridadePct, laudo }
}

/**
 * Keyed by post name, which gerar matches exactly. In the second entry the old report ends 101
 * days ago and the new one is issued 100 days ago, when its risk takes effect, leaving no gap.
 */
const riscos = (hoje: Dia): Record<string, Omit<RiscoDoPosto, 'id'>> => ({
  'Salas de Consulta': risco(20, 'Agentes biológicos', somarDias(hoje, -12)),
  'Vestiários e Refeitório': arquivarRiscoDoPosto(
    risco(20, 'Produtos de limpeza', somarDias(hoje, -101)),
    risco(40, 'Sanitários de grande circulação', somarDias(hoje, 264)),
    somarDias(hoje, -100),
  ),
  'Portão Norte': risco(0, 'Segurança patrimonial', somarDias(hoje, 35)),
})

/** O livro que o servidor teria escrito se cada lotação tivesse chegado, passo a passo, ao que é hoje. */
function livroDaLotacao(lotacao: Lotacao, admissao: Dia, saida: Dia): MovimentoDoPosto[] {
  const anteriores = lotacao.jornadasAnteriores ?? []
  const ativa = { ...lotacao, status: 'Ativo', escalaZerada: [] }
  // The empty object stands for the current jornada, after the former ones; each begins the day
  // after the previous one's `ate`. The last step restores the real status and escalaZerada, which
  // the earlier ones hide.
  const passos = [
    ...[...anteriores, {}].map((jornada, i) => ({
      dia: i ? somarDias(anteriores[i - 1]!.ate, 1) : admissao,
      fica: { ...ativa, ...jornada },
    })),
    { dia: lotacao.escalaZerada?.[0]?.inicio ?? saida, fica: lotacao },
  ]
  return passos
    .flatMap(({ dia, fica }, i) => {
      // The first step has nothing before it, so it yields the arrival.
      const mudanca = { id: lotacao.id, antes: passos[i - 1]?.fica ?? null, depois: { ...fica } }
      return (
        contarMovimentos(
          mudanca as Parameters<typeof contarMovimentos>[0],
          AUTOR,
          Date.parse(horaPassada(`${dia}T11:00:00.000Z`)),
        ) ?? []
      )
    })
    .map((dados, i) => ({ ...(dados as object), id: `${lotacao.id}-${i + 1}` }) as MovimentoDoPosto)
}

function gerar(hoje: Dia, acervo: Acervo) {
  const porNome = riscos(hoje)
  const pessoas = new Map(acervo<Funcionario>('funcionarios').map(pessoa => [pessoa.id, pessoa]))
  const ontem = somarDias(hoje, -1)
  const livro = acervo<Lotacao>('escalas').flatMap(lotacao => {
    const { admissao, desligamentoEm } = pessoas.get(lotacao.funcionarioId) ?? {}
    // ISO days sort as text, so this takes the earlier of the two and never goes past yesterday.
    const entrada = [admissao || somarDias(hoje, -90), ontem].sort()[0]!
    const saida = [desligamentoEm || somarDias(hoje, -45), ontem].sort()[0]!
    return livroDaLotacao(lotacao, entrada, saida > entrada ? saida : ontem)
  })
  return [
    ...acervo<Posto>('postos').flatMap(({ id, nome }) =>
      porNome[nome] ? documento('postos_risco', { id, ...porNome[nome] }) : [],
    ),
    ...livro.map(movimento => documento('postos_movimentos', movimento)),
  ]
}

/**
 * gerar reads the escalas with their escalaZerada already filled in, hence the dependency.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['escalas/zerar'], gerar }
