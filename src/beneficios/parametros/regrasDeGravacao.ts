/*
 * Checks on a change to a document, comparing its state before (`antes`) with its state after
 * (`depois`). The lists and maps inside are read leniently: a null document or a field of the
 * wrong shape counts as empty, so creation and deletion go through the same code as an edit. The
 * checks answer true when the change respects the rule, and the remaining functions pull out what
 * changed or who is named in it.
 */
import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { camposMudados, soCresce } from '@nuvem/comum/mudanca'
import { type DadosCrus, ehMapa } from '@nuvem/comum/valores'
import type { Ator } from '@/sessao/permissoes/ator'
import { ehAcordoDeOutras } from '@/sessao/permissoes/limites'

const itensDe = (dp: DadosCrus | null, campo: string): DadosCrus[] => {
  const lista = dp?.[campo]
  return Array.isArray(lista) ? lista.filter(ehMapa) : []
}

const mapaDe = (dp: DadosCrus | null, campo: string): DadosCrus => {
  const valor = dp?.[campo]
  return ehMapa(valor) ? valor : {}
}

/** Só o servidor vê todas as fichas para saber se alguém usa o perfil, ou a tarifa: é ele que os remove. */
export function mantemTodos({ antes, depois }: MudancaDeDocumento, lista: 'perfis' | 'tarifasVT'): boolean {
  // Adding and editing pass; a missing id fails. From ids a, b to b, c the answer is false,
  // because a is gone.
  const ficaram = new Set(itensDe(depois, lista).map(({ id }) => id))
  return itensDe(antes, lista).every(({ id }) => ficaram.has(id))
}

/** Uma política ativa explica vales já comprados: pode ser substituída, mas não some, nem volta a rascunho. */
export function mantemAsPoliticasAtivas({ id, antes, depois }: MudancaDeDocumento): boolean {
  const ativas = (dp: DadosCrus | null) =>
    itensDe(dp, 'politicasBeneficio').filter(({ situacao }) => situacao === 'ativa')
  // Filtering `depois` by state too means a policy that keeps its id but leaves 'ativa' counts as
  // lost.
  const ficaram = ativas(depois)
  return ativas(antes).every(era =>
    ficaram.some(ficou => ficou.id === era.id && soCresce({ id, antes: era, depois: ficou }, 'historico')),
  )
}

export function respeitaOsAcordosDosOutros(quem: Ator, { antes, depois }: MudancaDeDocumento): boolean {
  const [eram, ficaram] = [antes, depois].map(dp => itensDe(dp, 'politicasBeneficio'))
  // An edited policy differs from both versions, so it shows up on both sides. Moving an ACT from
  // company A to B therefore checks A and B alike.
  const soEm = (lista: DadosCrus[], outra: DadosCrus[]) => lista.filter(uma => !outra.some(igual => iguais(uma, igual)))
  return [...soEm(eram!, ficaram!), ...soEm(ficaram!, eram!)].every(
    ({ instrumento, empresaIds }) =>
      instrumento !== 'ACT' || !ehAcordoDeOutras(quem, [empresaIds ?? []].flat() as string[]),
  )
}

export const empresasMudadas = ({ id, antes, depois }: MudancaDeDocumento, campo: string): string[] =>
  camposMudados({ id, antes: mapaDe(antes, campo), depois: mapaDe(depois, campo) })

export const autorDoModoDaFalta = ({ depois }: MudancaDeDocumento): unknown =>
  mapaDe(depois, 'beneficioFaltaDoPonto').porUid
