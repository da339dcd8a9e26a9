/*
 * Computes a person's benefit policy, wage floor and additional rates under different settings of
 * the key and the optional rules, and reports what each one would change. The outer call fixes the
 * config, the registry and the month; the function it returns is then called once per person. Each
 * comparison builds two full results and diffs them, reading everything on the first day of the
 * month. Results are remembered per distinct case, since many people share the same one.
 */
import { type PoliticaDaPessoa, politicaDaPessoa } from '@/beneficios/politica/escolha'
import { categoriaDaFuncaoNaEmpresa } from '@/cadastro/cargos/categorias'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import type { Posto } from '@/escalas/tipos'
import { type FontesDosPisos, type PisoDaPessoa, parteDoPiso, pisoDaPessoa } from '../pisosDaFolha'
import { type AdicionaisEfetivos, adicionaisDasClausulas, baseDosAdicionais } from './adicionais'
import type { RegrasImpostas } from './chaves'
import type { ClausulasEmVigor } from './clausulasEfetivas'
import { funcaoPeloNome } from './enquadrarPessoa'
import type { ReguaSindical } from './registro'
import { casoNaRegua, type ReguaDaPessoa, reguaDaPessoa } from './reguaDaPessoa'
import type { EnquadramentoNaData, PessoaDaRegua } from './tipos'

/** O dinheiro de alguém num arranjo das chaves. */
export interface DinheiroDaPessoa {
  beneficio: PoliticaDaPessoa
  piso: PisoDaPessoa | null
  adicionais: AdicionaisEfetivos
  /**
   * Null without the key, and also when the person has no clauses in force.
   */
  emVigor: ClausulasEmVigor | null
  /** Nulo sem a chave. */
  enquadramento: EnquadramentoNaData | null
}

export interface MudancaNoDinheiro {
  antes: DinheiroDaPessoa
  depois: DinheiroDaPessoa
  mudaBeneficio: boolean
  mudaPiso: boolean
  mudaAdicionais: boolean
  /**
   * This and mudaGarantias are reported apart and do not count towards muda.
   */
  mudaReajuste: boolean
  mudaGarantias: boolean
  /** O benefício, o piso ou os adicionais. */
  muda: boolean
}

/** Nula, a regra não alcança a pessoa. */
export type ComparacaoDoDinheiro = { chave: MudancaNoDinheiro } & Record<
  'soma' | 'porEmpresa' | 'variosAcordos' | 'abrangencia',
  MudancaNoDinheiro | null
>

/**
 * Values are compared as JSON text, so the order of array items and object keys matters.
 */
function mudanca(antes: DinheiroDaPessoa, depois: DinheiroDaPessoa): MudancaNoDinheiro {
  const difere = (ler: (dinheiro: DinheiroDaPessoa) => unknown) =>
    JSON.stringify(ler(antes)) !== JSON.stringify(ler(depois))
  // Only the ids of the policies used are compared, in order.
  const mudaBeneficio = difere(({ beneficio }) => beneficio.usadas.map(({ id }) => id))
  const mudaPiso = difere(({ piso }) => piso)
  // The explanations and warnings are left out: a new warning with the same rates is no change in
  // money.
  const mudaAdicionais = difere(({ adicionais }) => [adicionais.noturno, adicionais.extra])
  return {
    antes,
    depois,
    mudaBeneficio,
    mudaPiso,
    mudaAdicionais,
    mudaReajuste: difere(({ emVigor }) => emVigor?.clausulas.reajuste?.percentual ?? null),
    // A soma reordena as garantias e diz de onde vêm: nada disso as muda.
    mudaGarantias: difere(({ emVigor }) =>
      (emVigor?.clausulas.estabilidades ?? [])
        .map(({ id: _, deInstrumento: _de, ...regra }) => JSON.stringify(regra))
        .sort(),
    ),
    muda: mudaBeneficio || mudaPiso || mudaAdicionais,
  }
}

interface FontesDaComparacao extends FontesDosPisos {
  config: ParametrosDoDp
  regua: ReguaSindical
}

/** O que a chave e cada regra opcional mudariam no dinheiro de alguém, no primeiro dia da competência. */
export function compararDinheiro(fontes: FontesDaComparacao) {
  const { config, regua, competencia, convencoes } = fontes
  const data = `${competencia}-01`
  // A copy with the key on from this very month, whatever its real state. The optional rules keep
  // their own settings, so the key is compared as it would work today.
  const comAChave = { ...config, enquadramentoSindical: { ...config.enquadramentoSindical, chaveLigadaEm: data } }
  const base = baseDosAdicionais(config)
  // What is paid when no clause applies: the company's base rates, with nothing to explain.
  const semClausulas = { ...base, porque: [], avisos: [] }

  function comparar(
    pessoa: PessoaDaRegua,
    posto: Posto | null,
    tipoJornada: string | null | undefined,
    parte: number,
  ): ComparacaoDoDinheiro {
    const { cargo, empresaId = '' } = pessoa
    // Null stands for the key being off: benefit and floor are then resolved without the ruler,
    // and the rates fall back to the base.
    function dinheiro(pelaRegua: ReguaDaPessoa | null): DinheiroDaPessoa {
      const emVigor = pelaRegua?.clausulas(data) ?? null
      return {
        beneficio: politicaDaPessoa({ config, cargo, posto, competencia, empresaId, pelaRegua }),
        piso: pisoDaPessoa(fontes, pessoa, posto, emVigor, parte),
        adicionais: emVigor ? adicionaisDasClausulas(emVigor, convencoes, tipoJornada, base) : semClausulas,
        emVigor,
        enquadramento: pelaRegua?.enquadramento(data) ?? null,
      }
    }
    const com = (impostas: RegrasImpostas = {}) =>
      dinheiro(reguaDaPessoa({ config: comAChave, regua, pessoa, posto, convencoes, ...impostas }, competencia))
    // Both sides are imposed, so the answer does not depend on whether the rule is already on. The
    // junto settings are the same on both sides and stay out of the difference.
    const semECom = (regra: keyof RegrasImpostas, junto?: RegrasImpostas) =>
      mudanca(com({ ...junto, [regra]: false }), com({ ...junto, [regra]: true }))

    const chave = mudanca(dinheiro(null), com())
    // The assertion relies on comAChave having the key on; a null here would throw on
    // destructuring.
    const { motivo, foraDaAbrangencia } = chave.depois.enquadramento!
    const temLinha = categoriaDaFuncaoNaEmpresa(funcaoPeloNome(config.cargos)(cargo), empresaId)
    // soma is forced on for both sides because several agreements only count with it; otherwise
    // the difference would mix in the effect of soma.
    const somando = motivo === 'acordo' ? semECom('variosAcordos', { soma: true }) : null
    return {
      chave,
      soma: motivo === 'acordo' ? semECom('soma') : null,
      porEmpresa: temLinha ? semECom('valeCategoriaPorEmpresa') : null,
      variosAcordos: somando?.depois.emVigor?.acordos ? somando : null,
      abrangencia: foraDaAbrangencia.length ? semECom('abrangencia') : null,
    }
  }

  // Lives as long as the returned function, so the config, registry and month need no place in the
  // key.
  const lembrar = criarMemoria<ComparacaoDoDinheiro>()
  return (
    pessoa: PessoaDaRegua & Pick<Funcionario, 'vinculo'>,
    posto: Posto | null,
    tipoJornada: string | null | undefined,
    horasPorSemana: number | null,
  ) => {
    const parte = parteDoPiso(pessoa, horasPorSemana)
    // Whatever varies between calls and affects comparar has to be in this text; an input left out
    // would hand one person's result to another.
    const caso = `${casoNaRegua(pessoa, posto?.id, data)}\n${tipoJornada}\n${parte}`
    return lembrar(caso, () => comparar(pessoa, posto, tipoJornada, parte))
  }
}
