import { agruparPor } from '@/data/empresa/agruparPor'
import { normalizarNomeDeCargo, siglaDoNome } from './cargos/nomeDeCargo'
import type { Cargo } from './tipos'

type Procura = (nome: unknown) => Cargo | undefined

/** Com a sigla entre parênteses, o nome está escrito duas vezes; "Vigilante (armado)" é um nome só, e outro salário. */
function partesComSigla(nome: string): string[] {
  const [, extenso = '', sigla = ''] = /^(.+)\(([^()]{2,})\)\s*$/.exec(nome) ?? []
  return sigla && siglaDoNome(extenso) === normalizarNomeDeCargo(sigla).replaceAll(' ', '') ? [extenso, sigla] : []
}

/**
 * O cargo da tabela com esse nome, escrito como for; sem nenhum, o que já se chamou assim, e por fim o único que se acha pela
 * sigla, esteja ela na tabela ou no nome ("Auxiliar de Serviços Gerais (ASG)"). Para muitas fichas, monte a procura uma vez só.
 */
export function procurarCargo(cargos: readonly Cargo[]): Procura {
  const porNome = new Map<string, Cargo>()
  const chamar = (nome: string, cargo: Cargo) => {
    const chave = normalizarNomeDeCargo(nome)
    if (!porNome.has(chave)) porNome.set(chave, cargo)
  }
  for (const cargo of cargos) chamar(cargo.nome, cargo)
  for (const cargo of cargos) for (const nome of cargo.nomesAnteriores ?? []) chamar(nome, cargo)
  const porParte = agruparPor(
    cargos.flatMap(cargo => partesComSigla(cargo.nome).map(parte => ({ parte: normalizarNomeDeCargo(parte), cargo }))),
    ({ parte }) => parte,
  )
  for (const [parte, [unico, outro]] of porParte) if (!outro) chamar(parte, unico!.cargo)
  const achar = (nome: unknown) => porNome.get(normalizarNomeDeCargo(nome))
  return nome => achar(nome) ?? partesComSigla(String(nome ?? '')).flatMap(parte => achar(parte) ?? [])[0]
}

export const acharCargo = (cargos: readonly Cargo[], nome: unknown): Cargo | undefined => procurarCargo(cargos)(nome)

/** Todos os nomes por que se chega ao mesmo cargo: o de hoje primeiro. O que só as fichas citam tem um. */
export function nomesDoCargo(procurar: Procura, nome: string): string[] {
  const cargo = procurar(nome)
  if (!cargo) return [nome]
  return [cargo.nome, ...(cargo.nomesAnteriores ?? []).filter(anterior => procurar(anterior) === cargo)]
}

/** O nome que se guarda no lugar de outro: quem volta a um que já teve não o tem duas vezes. */
export function comOutroNome(cargo: Cargo, antes: Cargo): Cargo {
  const { nomesAnteriores: _, ...resto } = cargo
  const chaves = new Set([normalizarNomeDeCargo(cargo.nome)])
  const anteriores = [antes.nome, ...(antes.nomesAnteriores ?? [])].filter(nome => {
    const chave = normalizarNomeDeCargo(nome)
    return !chaves.has(chave) && chaves.add(chave)
  })
  return anteriores.length ? { ...resto, nomesAnteriores: anteriores } : resto
}
