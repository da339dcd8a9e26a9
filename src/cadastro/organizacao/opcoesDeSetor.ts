import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import { postoAtivo } from './situacaoDoPosto'

type PostoComNome = Pick<Posto, 'nome' | 'status'>

const chaveDoNome = (nome: string): string => normalizarTexto(nome).replace(/\s+/g, ' ').trim()

/** O primeiro de cada nome que ainda não foi visto, em ordem alfabética. */
function nomesNovos(nomes: readonly string[], vistos: Set<string>): string[] {
  const novos: string[] = []
  for (const nome of nomes) {
    const chave = chaveDoNome(nome)
    if (chave && !vistos.has(chave)) novos.push(nome.trim())
    vistos.add(chave)
  }
  return novos.sort(compararTexto)
}

/** O que o campo "setor" da ficha oferece; um setor com nome de posto aparece só entre os postos. */
export function opcoesDeSetor(
  departamentos: readonly string[],
  postos: readonly PostoComNome[],
  atual?: string | null,
): { setores: string[]; postos: string[]; atualFora: string | null } {
  const vistos = new Set<string>()
  const dosPostos = nomesNovos(
    postos.filter(postoAtivo).map(({ nome }) => nome),
    vistos,
  )
  const setores = nomesNovos(departamentos, vistos)
  const escolhido = atual?.trim() ?? ''
  const oferecido = setores.includes(escolhido) || dosPostos.includes(escolhido)
  return { setores, postos: dosPostos, atualFora: escolhido && !oferecido ? escolhido : null }
}

export function setoresQueSaoPostos(setores: readonly string[], postos: readonly PostoComNome[]): string[] {
  const nomes = new Set(postos.flatMap(({ nome }) => chaveDoNome(nome) || []))
  return setores.filter(setor => nomes.has(chaveDoNome(setor)))
}
