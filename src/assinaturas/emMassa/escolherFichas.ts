/*
 * Picks, from the fichas given, the employees a batch can go to on a given day. Freelancers leave
 * first, then whoever isn't active on that day, and what remains goes through the filters and is
 * sorted by name. The two groups left out are counted before the filters, so their numbers
 * describe the whole staff and not the current choice.
 */
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import {
  estaAtivaEm,
  SITUACAO_AFASTADO,
  SITUACAO_ATIVO,
  SITUACAO_FERIAS,
  situacaoNaData,
} from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { separarFreelancers } from '../envelope/pedido'

const SITUACOES = { trabalhando: SITUACAO_ATIVO, ferias: SITUACAO_FERIAS, afastado: SITUACAO_AFASTADO } as const

/** "" é qualquer um. */
export interface FiltroDoLote {
  empresaId: string
  postoId: string
  clienteId: string
  cargo: string
  situacao: keyof typeof SITUACOES | ''
}

export const FILTROS_PADRAO_DO_LOTE: FiltroDoLote = {
  empresaId: '',
  postoId: '',
  clienteId: '',
  cargo: '',
  situacao: '',
}

/**
 * Both sides of the cargo comparison go through here, so " PORTEIRO " finds "Porteiro".
 */
const dobrado = (texto: string | undefined): string => normalizarTexto(texto).trim()

export interface FichasDoLote {
  escolhidos: Funcionario[]
  freelancersFora: number
  desligadosFora: number
}

export function escolherFichasParaEnvio(
  fichas: readonly Funcionario[],
  escalas: readonly Lotacao[],
  postos: readonly Pick<Posto, 'id' | 'clienteId'>[],
  { empresaId, postoId, clienteId, cargo, situacao }: FiltroDoLote,
  dia: Dia,
): FichasDoLote {
  const daPessoa = agruparPor(escalas, ({ funcionarioId }) => funcionarioId)
  const clienteDe = new Map(postos.map(posto => [posto.id, posto.clienteId]))
  const doCargo = dobrado(cargo)
  const { empregados, freelancers } = separarFreelancers(fichas, escalas)
  const noQuadro = empregados.filter(ficha => estaAtivaEm(ficha, dia))

  const passa = (ficha: Funcionario): boolean => {
    // Looked up just when a post or client is asked for. A closed lotação doesn't count, and
    // without one in force the person fails either filter.
    const lugares = postoId || clienteId ? (daPessoa.get(ficha.id) ?? []).filter(lotacaoEmVigor) : []
    // An empty filter lets everybody through, and those filled in must all agree. Post and client
    // may be met by different lotações of the same person.
    return (
      (!empresaId || empresaNoDia(ficha, dia) === empresaId) &&
      (!doCargo || dobrado(ficha.cargo) === doCargo) &&
      (!situacao || situacaoNaData(ficha, dia) === SITUACOES[situacao]) &&
      (!postoId || lugares.some(lotacao => lotacao.postoId === postoId)) &&
      (!clienteId || lugares.some(lotacao => clienteDe.get(lotacao.postoId) === clienteId))
    )
  }
  return {
    escolhidos: noQuadro.filter(passa).sort((a, b) => compararTexto(a.nome, b.nome)),
    freelancersFora: freelancers,
    desligadosFora: empregados.length - noQuadro.length,
  }
}
