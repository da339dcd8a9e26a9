/*
 * Decides from the free text of the vínculo how a person is declared to eSocial: as employee,
 * intern, individual contractor or not at all. categoriaDoTrabalhador tests the cases in a fixed
 * order and the first match wins; the other two functions feed it the freelancer flag taken from
 * the schedules or reduce its answer to a yes or no.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { normalizarTexto } from '@/data/texto/basico'
import type { Lotacao } from '@/escalas/tipos'

export const APRENDIZ = '103'
export const PRAZO_DETERMINADO = '2'
/** Antes da Constituição, o FGTS era uma opção. */
export const FGTS_PARA_TODOS_DESDE = '1988-10-05'

export interface CategoriaDoTrabalhador {
  vai: 'empregado' | 'sem_vinculo' | 'contribuinte_individual' | 'fora'
  evento: 'S-2200' | 'S-2300' | null
  /** Tabela 01. */
  categoria: string | null
  /** "1" prazo indeterminado, "2" determinado. */
  tpContr?: '1' | '2'
  /**
   * Filled when the person is left out ('fora'), while aviso marks an employee whose vínculo was
   * not recognised.
   */
  motivo?: string
  aviso?: string
}

type PessoaComVinculo = Pick<Funcionario, 'vinculo' | 'tipoJornada' | 'esocial'>

/** Como a pessoa vai ao governo, e se vai. */
export function categoriaDoTrabalhador(ficha: PessoaComVinculo, freelancerPelaLotacao = false): CategoriaDoTrabalhador {
  // The patterns below are lower case and unaccented, so they must be tested against this
  // normalised text and not the raw field.
  const vinculo = normalizarTexto(ficha.vinculo).trim()
  // Um empregado também pode cobrir um posto por diária.
  if (ehFreelancer(ficha) || (freelancerPelaLotacao && !vinculo))
    return { vai: 'contribuinte_individual', evento: null, categoria: '701' }
  // The word boundaries keep "pj" from matching inside a longer word, while "terceir" is a stem
  // that also covers "terceirizado".
  if (/\bpj\b|terceir/.test(vinculo)) {
    const motivo = 'PJ ou terceirizado não é declarado no eSocial por esta empresa.'
    return { vai: 'fora', evento: null, categoria: null, motivo }
  }
  if (vinculo.includes('estag')) return { vai: 'sem_vinculo', evento: 'S-2300', categoria: '901' }
  // The ficha's own category can make someone an apprentice even if the vínculo says "CLT". That
  // person gets 103 with tpContr '1', which conferirAprendiz then blocks until the vínculo is
  // corrected.
  const categoria = vinculo.includes('aprendiz') || ficha.esocial?.categoria === APRENDIZ ? APRENDIZ : '101'
  const empregado = { vai: 'empregado', evento: 'S-2200', categoria } as const
  // Must come before the next test: "CLT - experiência" matches both and has to end up as a fixed
  // term.
  if (/aprendiz|experi/.test(vinculo)) return { ...empregado, tpContr: PRAZO_DETERMINADO }
  if (/clt|indetermin|efetivo/.test(vinculo)) return { ...empregado, tpContr: '1' }
  // Unknown or blank text still yields an employee, category 101 unless the ficha says apprentice,
  // with a warning to fix it.
  const qual = vinculo ? `"${ficha.vinculo?.trim()}" desconhecido` : 'em branco'
  return { ...empregado, tpContr: '1', aviso: `vínculo ${qual} — tratado como empregado; marque o vínculo na ficha` }
}

export function enquadramentoDaPessoa(
  ficha: PessoaComVinculo & { id: string },
  lotacoes: readonly Lotacao[],
): { enq: CategoriaDoTrabalhador; pelaLotacao: boolean } {
  const pelaLotacao = temEscalaDeFreelancer(ficha.id, lotacoes)
  return { enq: categoriaDoTrabalhador(ficha, pelaLotacao), pelaLotacao }
}

/**
 * Interns give false here even though they have an event of their own, S-2300.
 */
export const vaiAoEsocial = (ficha: PessoaComVinculo, freelancerPelaLotacao = false): boolean =>
  categoriaDoTrabalhador(ficha, freelancerPelaLotacao).vai === 'empregado'
