/*
 * Gathers the collections an account can be linked to and prepares them for the form's selectors.
 * Each list is recomputed only when its own collection changes, so the selectors keep the same
 * array between renders.
 */
import { useMemo } from 'react'
import { pessoaOpcoes } from '@/cadastro/equipe/pessoaOpcoes'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { semFreelancers } from '@/cadastro/vinculo'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import type { OpcaoDePessoa } from '@/data/ui/pessoas/SeletorPessoa'
import type { Posto } from '@/escalas/tipos'

export interface Vinculos {
  /**
   * Built without freelancers, who do remain in funcionarios.
   */
  pessoas: OpcaoDePessoa[]
  funcionarios: readonly Funcionario[]
  clientes: readonly Cliente[]
  postos: readonly Posto[]
  empresas: readonly Empresa[]
}

/**
 * Copies before sorting, since sort works in place and would reorder the array that came from the
 * collection.
 */
const porNome = <T extends { nome: string }>(itens: readonly T[]): T[] =>
  [...itens].sort((a, b) => compararTexto(a.nome, b.nome))

/** A quem e a que uma conta pode estar ligada. */
export function useVinculos(): Vinculos {
  const { data: funcionarios } = useCollection('funcionarios')
  const { data: clientes } = useCollection('clientes')
  const { data: postos } = useCollection('postos')
  const { data: empresas } = useCollection('empresas')
  return {
    funcionarios,
    pessoas: useMemo(() => pessoaOpcoes(semFreelancers(funcionarios)), [funcionarios]),
    clientes: useMemo(() => porNome(clientes), [clientes]),
    postos: useMemo(() => porNome(postos), [postos]),
    empresas: useMemo(() => porNome(empresas), [empresas]),
  }
}
