/*
 * Turns the benefit policies into candidate conventions for the registry. Valid policies are
 * sorted by start date and grouped into one convention per key, and each group receives the people
 * whose benefit comes from its policies today. The group takes the id of an instrument that
 * already cites it, or a new one derived from its oldest policy. versaoDaPolitica then converts a
 * single policy into an instrument version, active or draft.
 */
import { convencaoDe, politicaDaPessoa, politicasAplicaveis, ultimoDia } from '@/beneficios/politica/escolha'
import type { PoliticaBeneficio } from '@/beneficios/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { type VersaoDoInstrumento, validarVigenciaDaVersao } from '../../instrumentos'
import { type Cadastros, postoDaLotacao, quadroDeHoje } from '../cadastros'
import { fimDeUmAno } from '../instrumentos/edicao'

/** As políticas de benefício que são versões de uma mesma convenção. */
export interface ConvencaoDoBeneficio {
  /** O do instrumento que já a cita, se há um: outro igual deixaria o lugar ambíguo. */
  id: string
  politicas: PoliticaBeneficio[]
  maisNova: PoliticaBeneficio
  /** Quem recebe o vale por ela nesta competência. */
  pessoas: Funcionario[]
}

/**
 * The answer depends on role, post and company within a single month, so people who share the
 * three reuse one calculation. The first policy in `usadas` decides the group.
 */
function pessoasPorPolitica(cadastros: Cadastros) {
  const { config, hoje } = cadastros
  const lembrar = criarMemoria<string | undefined>()
  return agruparPor(quadroDeHoje(cadastros), ({ id, cargo, empresaId = '' }) => {
    const posto = postoDaLotacao(cadastros, id)
    return lembrar(
      `${cargo}\n${posto?.id}\n${empresaId}`,
      () => politicaDaPessoa({ config, cargo, posto, empresaId, competencia: hoje.slice(0, 7) }).usadas[0]?.id,
    )
  })
}

/**
 * For an ACT the signing companies are part of the identity, so agreements of different companies
 * stay apart. They are sorted first: e2,e1 and e1,e2 give the same key.
 */
const mesmaConvencao = (politica: PoliticaBeneficio) =>
  `${politica.categoria}|${convencaoDe(politica)}|${politica.instrumento === 'ACT' ? `ACT ${politica.empresaIds?.toSorted()}` : ''}`

export function convencoesDoBeneficio(cadastros: Cadastros): ConvencaoDoBeneficio[] {
  const porPolitica = pessoasPorPolitica(cadastros)
  // Sorting before grouping is what makes the first policy of each group the oldest and the last
  // one `maisNova`.
  const emOrdem = politicasAplicaveis(cadastros.config.politicasBeneficio).validas.sort((a, b) =>
    a.vigenteDe.localeCompare(b.vigenteDe),
  )
  return [...agruparPor(emOrdem, mesmaConvencao).values()].map(politicas => {
    const idNovo = `ins_pol_${politicas[0]!.id}`
    // The test that `convencaoId` is filled matters: without it, a policy and a version that both
    // lack the library link would match as undefined equal to undefined.
    const cita = ({ clausulas }: VersaoDoInstrumento) =>
      politicas.some(
        ({ id, convencaoId }) =>
          id === clausulas?.beneficioPoliticaId || (convencaoId && convencaoId === clausulas?.bibliotecaConvencaoId),
      )
    const existente = cadastros.regua.instrumentos.find(({ id, versoes }) => id === idNovo || versoes?.some(cita))
    const pessoas = politicas.flatMap(({ id }) => porPolitica.get(id) ?? [])
    return { id: existente?.id ?? idNovo, politicas, maisNova: politicas.at(-1)!, pessoas }
  })
}

/** A política sem fim, ou de mais de dois anos, não diz até quando a convenção vale: entra como rascunho. */
export function versaoDaPolitica(politica: PoliticaBeneficio): VersaoDoInstrumento {
  const { id, vigenteDe, convencaoId } = politica
  const vigenteAte = ultimoDia(politica) ?? ''
  const emOrdem = !validarVigenciaDaVersao({ vigenteDe, vigenteAte }).length
  // An ACT with no signing company stays a draft even when its dates are in order; in that case it
  // keeps its own end date.
  const semQuemAssinou = politica.instrumento === 'ACT' && !politica.empresaIds?.length
  return {
    id: `v_pol_${id}`,
    vigenteDe,
    vigenteAte: emOrdem ? vigenteAte : fimDeUmAno(vigenteDe),
    situacao: emOrdem && !semQuemAssinou ? 'ativa' : 'rascunho',
    clausulas: { beneficioPoliticaId: id, bibliotecaConvencaoId: convencaoId ?? null },
  }
}
