/*
 * Gathers, for each company, the agreements and conventions of one category in force on a given
 * day, and words the warnings for companies with more than one agreement. The first function
 * filters by category and date, splits what is left by company, and reads the version in force of
 * each agreement to sum up its themes, conflicts and scope. The second function turns those rows
 * into sentences. Per-agreement details are keyed by agreement id, so they must be looked up with
 * the ids in `acordos`.
 */
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { Empresa } from '@/cadastro/tipos'
import { type Abrangencia, type Instrumento, versaoVigente } from '@/convencoes/instrumentos'
import { normalizarAbrangencia } from '@/convencoes/regua/abrangencia'
import { type ConflitoDeAcordos, somarAcordosPorTema } from '@/convencoes/regua/somas'
import { resumoDosTemas } from '@/convencoes/regua/temas'
import type { Dia } from '@/data/calendario/dias'

/** O que é de cada acordo vem pelo id dele. */
export interface InstrumentosDaEmpresa {
  empresaId: string
  empresaNome: string
  acordos: Instrumento[]
  convencoes: Instrumento[]
  maisDeUmAcordo: boolean
  temasDosAcordos: Record<string, string[]>
  conflitos: ConflitoDeAcordos[]
  abrangenciaDosAcordos: Record<string, string | null>
  /**
   * Ids of agreements limited to functions that do not include the role asked about. They are
   * still listed in `acordos`.
   */
  foraDaFuncao: string[]
}

interface Pedido {
  /** O nome dela, como os instrumentos o guardam. */
  categoria: string | null
  instrumentos: readonly Instrumento[]
  data: Dia
  empresas: readonly Pick<Empresa, 'id' | 'nome'>[]
  cargo: string
  /** Os outros nomes dele. */
  nomesDoCargo?: readonly string[]
  nomesDosPostos?: ReadonlyMap<string, string>
}

/**
 * Functions ["vigilante"] and a post named "Centro" give "só para vigilante, em Centro". An empty
 * list yields 0 in `partes` and is filtered out, and a post without a known name appears by its
 * id.
 */
function textoDaAbrangencia({ funcoes, postoIds }: Abrangencia, nomesDosPostos: Pedido['nomesDosPostos']): string {
  const postos = postoIds.map(id => nomesDosPostos?.get(id) ?? id)
  const partes = [funcoes.length && `para ${funcoes.join(', ')}`, postos.length && `em ${postos.join(', ')}`]
  return `só ${partes.filter(Boolean).join(', ')}`
}

export function instrumentosDaCategoriaPorEmpresa(pedido: Pedido): InstrumentosDaEmpresa[] {
  const { instrumentos, data, empresas, nomesDosPostos } = pedido
  const categoria = chaveDoNome(pedido.categoria)
  // Without this exit, an empty category would match instruments whose own category is empty.
  if (!categoria) return []
  const emVigor = instrumentos.filter(um => chaveDoNome(um.categoria) === categoria && versaoVigente(um, data))
  const doCargo = [pedido.cargo, ...(pedido.nomesDoCargo ?? [])].map(chaveDoNome)
  const ehOCargo = (funcao: string) => doCargo.includes(chaveDoNome(funcao))
  return empresas.flatMap(({ id: empresaId, nome: empresaNome }) => {
    // The link to the company differs by type: an ACT names its companies in `empresaIds`, while
    // other instruments reach them through their attachments.
    const acordos = emVigor.filter(({ tipo, empresaIds }) => tipo === 'ACT' && empresaIds?.includes(empresaId))
    const convencoes = emVigor.filter(
      ({ tipo, anexos }) => tipo !== 'ACT' && anexos?.some(a => a.empresaId === empresaId),
    )
    if (!acordos.length && !convencoes.length) return []
    const lidos = acordos.map(acordo => {
      // The assertion holds because `emVigor` kept only instruments with a version on this same
      // date.
      const { clausulas, abrangencia } = versaoVigente(acordo, data)!
      return { id: acordo.id, nome: acordo.nome, clausulas, alcance: normalizarAbrangencia(abrangencia) }
    })
    return {
      empresaId,
      empresaNome,
      acordos,
      convencoes,
      maisDeUmAcordo: acordos.length > 1,
      temasDosAcordos: Object.fromEntries(lidos.map(({ id, clausulas }) => [id, resumoDosTemas(clausulas)])),
      conflitos: somarAcordosPorTema(lidos).conflitos,
      abrangenciaDosAcordos: Object.fromEntries(
        lidos.map(({ id, alcance }) => [id, alcance && textoDaAbrangencia(alcance, nomesDosPostos)]),
      ),
      foraDaFuncao: lidos.flatMap(({ id, alcance }) =>
        alcance?.funcoes.length && !alcance.funcoes.some(ehOCargo) ? id : [],
      ),
    }
  })
}

/** O que dizer da empresa que tem mais de um acordo em vigor, com e sem a soma por tema. */
export function frasesDosVariosAcordos(linhas: readonly InstrumentosDaEmpresa[], somados: boolean): string[] {
  const comVarios = linhas.filter(({ maisDeUmAcordo }) => maisDeUmAcordo)
  if (!comVarios.length) return []
  if (!somados) {
    // Without the sum, the first agreement in the list is the one named as valid, so the order of
    // `acordos` shows in the text.
    const quais = comVarios.map(({ empresaNome, acordos }) => `${empresaNome} (vale só o ${acordos[0]!.nome})`)
    return [`Mais de um acordo vigente: ${quais.join('; ')}.`]
  }
  return comVarios.flatMap(({ empresaNome, acordos, temasDosAcordos, conflitos }) => {
    const partes = acordos.map(
      ({ id, nome }) => `${nome} (${temasDosAcordos[id]!.join(', ').toLowerCase() || 'nenhuma cláusula'})`,
    )
    return [
      `Acordos somados por tema em ${empresaNome}: ${partes.join(' + ')}.`,
      ...conflitos.map(
        ({ tema, nomes }) => `${tema}: ${nomes.join(' e ')} tratam do mesmo tema — a régua não escolhe.`,
      ),
    ]
  })
}
