/*
 * Works out, without saving anything, which unions and instruments are missing, which existing
 * instruments gain followers, and which role categories are already answered. Each convention
 * found in the benefits is matched to an instrument or creates one, together with its union, and
 * then receives companies and posts. Working copies of the registry accumulate these results, so
 * later conventions see what earlier ones created. The pendências are calculated on that final
 * state, as if the plan had been saved.
 */
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { Funcionario } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { cnpjValido } from '@/data/texto/documento'
import { explicarCategoriaDoCargo } from '../../cargos/explicarCategoria'
import { apagadaEm, type Instrumento, type OrigemDoCadastro, type Sindicato } from '../../instrumentos'
import { cnpjDeSempre } from '../../regua/enquadramentoPorPessoa'
import { CNPJ_DO_MINISTERIO_DO_TRABALHO } from '../../regua/enquadrarPessoa'
import { instrumentosDoPosto } from '../../regua/registro'
import type { Cadastros } from '../cadastros'
import { ANEXOU, ESCOLHEU, quemJaSeguiu } from '../instrumentos/quemSegue'
import { type ConvencaoDoBeneficio, convencoesDoBeneficio, versaoDaPolitica } from './convencoesDoBeneficio'
import { type Pendencia, pendenciasDoCadastro } from './pendencias'

export interface PlanoDaMontagem {
  /** Só os que faltam. */
  sindicatos: Sindicato[]
  instrumentos: Instrumento[]
  /** Os que já existem e ganham empresas ou postos, com as duas listas inteiras. */
  acrescimos: Pick<Instrumento, 'id' | 'anexos' | 'postosQueEscolheram'>[]
  categoriaDasFuncoes: Map<string, string>
  pendencias: Pendencia[]
}

/**
 * This name also decides which conventions share a union, so the fallback keeps conventions with
 * differently named policies apart when no union is given.
 */
const nomeDoSindicato = ({ maisNova }: ConvencaoDoBeneficio) =>
  maisNova.sindicatoLaboral?.trim() || `Sindicato — ${maisNova.nome}`

/** O CNPJ não se troca depois: só vale o que todas as pessoas de um sindicato levam, e as de nenhum outro. */
function cnpjSemDuvida(
  convencao: ConvencaoDoBeneficio,
  todas: readonly ConvencaoDoBeneficio[],
  cnpjDe: (pessoa: Funcionario) => string | null,
): string {
  // Conventions are split by union name, not by id: the people of all the conventions of one union
  // are pooled, and everyone else forms the other side.
  const nome = chaveDoNome(nomeDoSindicato(convencao))
  const cnpjs = (dele: boolean) =>
    new Set(
      todas
        .filter(outra => (chaveDoNome(nomeDoSindicato(outra)) === nome) === dele)
        .flatMap(({ pessoas }) => pessoas.flatMap(pessoa => cnpjDe(pessoa) ?? [])),
    )
  // Taking two items from the set is the uniqueness test. If the pooled people carry a single
  // CNPJ, `outro` is undefined and the number can pass; with two different ones the result is
  // empty, and so it is when nobody carries any.
  const [unico, outro] = cnpjs(true)
  return unico && !outro && cnpjValido(unico) && unico !== CNPJ_DO_MINISTERIO_DO_TRABALHO && !cnpjs(false).has(unico)
    ? unico
    : ''
}

function sindicatoDaConvencao(
  convencao: ConvencaoDoBeneficio,
  cnpj: string,
  conhecidos: readonly Sindicato[],
  origem: OrigemDoCadastro,
): Sindicato {
  const { categoria, uf, municipios } = convencao.maisNova
  // With a CNPJ the id comes from it; without one, it comes from the oldest policy of the
  // convention.
  const id = `sind_${cnpj || `pol_${convencao.politicas[0]!.id}`}`
  const nome = nomeDoSindicato(convencao)
  // Id and CNPJ are tried before the name, so a renamed union is still found. The object returned
  // may be one from `conhecidos` itself, which the caller relies on to tell old from new.
  return (
    conhecidos.find(outro => outro.id === id || (cnpj && outro.cnpj === cnpj)) ??
    conhecidos.find(outro => chaveDoNome(outro.nome) === chaveDoNome(nome)) ?? {
      id,
      nome,
      cnpj,
      origem,
      tipo: 'laboral',
      categoria: NOMES_DAS_CATEGORIAS[categoria],
      base: { uf: uf.trim().toUpperCase(), municipios },
    }
  )
}

function instrumentoDaConvencao(
  { id, maisNova, politicas }: ConvencaoDoBeneficio,
  sindicatoLaboralId: string,
  origem: OrigemDoCadastro,
): Instrumento {
  // The newest policy supplies the name, type, category and registration, while every policy of
  // the group becomes a version. Companies are written here just for an ACT; those of other types
  // come in as `anexos`.
  const { nome, instrumento: tipo = 'CCT', categoria, empresaIds = [], registro = null } = maisNova
  return {
    id,
    tipo,
    origem,
    sindicatoLaboralId,
    sindicatoPatronalId: null,
    dataBaseMes: null,
    nome: nome || maisNova.id,
    categoria: NOMES_DAS_CATEGORIAS[categoria],
    empresaIds: tipo === 'ACT' ? empresaIds : [],
    registroMediador: registro,
    versoes: politicas.map(versaoDaPolitica),
  }
}

/**
 * As empresas de quem recebe por ela e os postos que a escolheram, depois dos que o instrumento já tem. Quem a deixou não volta:
 * passaria a tê-la seguido sempre, ao lado da que segue agora.
 */
function quemASegue(
  { postos, regua, hoje }: Cadastros,
  { pessoas, politicas, maisNova }: ConvencaoDoBeneficio,
  instrumento: Instrumento,
  carimbo: { em: string; por: string | null },
) {
  const { id: instrumentoId, tipo, categoria, anexos = [], postosQueEscolheram = [] } = instrumento
  // A apagada não ganha ninguém: passaria a ter valido para eles nos dias de antes.
  if (tipo === 'ACT' || apagadaEm(instrumento, hoje)) return null
  // Past followers count as well as present ones, which is how a company or post that left is kept
  // from being added again.
  const jaSeguiram = new Set(quemJaSeguiu(instrumento))
  // Many people share a company, so the set reduces them to one entry each, and people without a
  // company are dropped.
  const empresas = [...new Set(pessoas.flatMap(({ empresaId }) => empresaId || []))].filter(
    id => !jaSeguiram.has(ANEXOU + id),
  )
  // A post enters if it chose the library convention of one of these policies for this category
  // and no instrument already covers it there. The latter is checked against the registry as it
  // was before the plan.
  const escolheram = [...postos.values()].filter(
    ({ id, convencoes }) =>
      !jaSeguiram.has(ESCOLHEU + id) &&
      politicas.some(({ convencaoId }) => convencaoId && convencaoId === convencoes?.[maisNova.categoria]) &&
      !instrumentosDoPosto(regua.instrumentos, id)[chaveDoNome(categoria)],
  )
  // Null, rather than equal lists, tells the caller to keep the same object; otherwise an
  // unchanged instrument would be listed among the additions.
  if (!empresas.length && !escolheram.length) return null
  return {
    anexos: [
      ...anexos,
      ...empresas.map(empresaId => ({
        empresaId,
        instrumentoId,
        preponderante: false,
        justificativa: null,
        ...carimbo,
      })),
    ],
    postosQueEscolheram: [...postosQueEscolheram, ...escolheram.map(({ id }) => id)],
  }
}

/** Só o que a empresa respondeu: a sugestão pelo nome fica para alguém confirmar. */
const categoriasRespondidas = ({ config }: Cadastros) =>
  new Map(
    config.cargos.flatMap(({ nome: cargo }) => {
      // Roles whose category is empty or comes from a guess are left out of the map, and the
      // saving step then leaves them as they are.
      const { nome, origem } = explicarCategoriaDoCargo(config, cargo)
      return nome && (origem === 'resposta' || origem === 'enquadramento') ? [[cargo, nome] as const] : []
    }),
  )

/** O que os outros cadastros mostram e o dos sindicatos ainda não tem. */
export function planoDaMontagem(cadastros: Cadastros, carimbo: { em: string; por: string | null }): PlanoDaMontagem {
  const origem: OrigemDoCadastro = { como: 'cadastros', em: carimbo.em }
  const empresas = mapaPorId(cadastros.empresas)
  const convencoes = convencoesDoBeneficio(cadastros)
  // A copy, so the registry on screen is not changed. New unions are appended at the end, and the
  // final `slice` depends on that: with 3 known unions, the new ones start at index 3.
  const sindicatos = [...cadastros.regua.sindicatos]
  const instrumentos = mapaPorId(cadastros.regua.instrumentos)

  function criar(convencao: ConvencaoDoBeneficio): Instrumento {
    const cnpj = cnpjSemDuvida(convencao, convencoes, pessoa => cnpjDeSempre(pessoa, empresas))
    const sindicato = sindicatoDaConvencao(convencao, cnpj, sindicatos, origem)
    // Compared by reference: a union that was found is already in the list, and a new one is added
    // at once so that the next convention of the same union reuses it.
    if (!sindicatos.includes(sindicato)) sindicatos.push(sindicato)
    return { ...instrumentoDaConvencao(convencao, sindicato.id, origem), anexos: [], postosQueEscolheram: [] }
  }
  for (const convencao of convencoes) {
    // An existing instrument keeps its own data and can gain just the two lists; `criar` runs when
    // the id is not in the registry yet.
    const instrumento = instrumentos.get(convencao.id) ?? criar(convencao)
    const listas = quemASegue(cadastros, convencao, instrumento, carimbo)
    instrumentos.set(convencao.id, listas ? { ...instrumento, ...listas } : instrumento)
  }

  // Indexed again from the registry because `instrumentos` has been changed by the loop and can no
  // longer tell old from new.
  const deAntes = mapaPorId(cadastros.regua.instrumentos)
  const depois = { sindicatos, instrumentos: [...instrumentos.values()] }
  // An id absent from `deAntes` is a new instrument. A known id whose object is no longer the same
  // one gained followers, and just its id and two lists are passed on.
  return {
    sindicatos: sindicatos.slice(cadastros.regua.sindicatos.length),
    instrumentos: depois.instrumentos.filter(({ id }) => !deAntes.has(id)),
    acrescimos: depois.instrumentos
      .filter(instrumento => deAntes.has(instrumento.id) && deAntes.get(instrumento.id) !== instrumento)
      .map(({ id, anexos, postosQueEscolheram }) => ({ id, anexos, postosQueEscolheram })),
    categoriaDasFuncoes: categoriasRespondidas(cadastros),
    pendencias: pendenciasDoCadastro({ ...cadastros, regua: depois }),
  }
}
