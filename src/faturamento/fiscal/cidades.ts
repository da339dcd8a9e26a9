/*
 * Matches cities written in company, post and client records to entries of the municipality table.
 * procuraDeCidades indexes the table once and returns the lookup function that everything else
 * receives as procurar. cidadesDaCasa runs it over all the records and keeps each city found once,
 * in order of first appearance.
 */
import { useMemo } from 'react'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type ItemDaTabela, useItensDaTabela } from '@/data/tabelas/useItensDaTabela'
import { paraComparar } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import { codigoIbge } from './municipios'

export interface Cidade {
  ibge: string
  nome: string
  uf: string
}

interface Escrita {
  cidade?: string | null
  uf?: string | null
  ibge?: string
}

/** Acha, na tabela oficial, a cidade que alguém escreveu; sem a UF, só a de nome único. */
export type ProcurarCidade = (escrita: Escrita) => Cidade | null

export function procuraDeCidades(tabela: readonly ItemDaTabela[]): ProcurarCidade {
  const cidades = tabela.map(({ codigo, texto }): Cidade => {
    // A text such as 'Niterói — RJ' splits into name and state; without the separator the state is
    // left empty.
    const [nome = '', uf = ''] = texto.split(' — ')
    return { ibge: codigo, nome, uf }
  })
  const porNome = agruparPor(cidades, ({ nome }) => paraComparar(nome))
  return ({ cidade, uf, ibge }) => {
    const estado = uf?.trim().toUpperCase()
    // A valid IBGE code decides alone: if the table lacks it, the name is not tried. Otherwise the
    // name is compared in normalised form, narrowed by state when one is given.
    const achadas = codigoIbge(ibge)
      ? cidades.filter(uma => uma.ibge === ibge)
      : (porNome.get(paraComparar(cidade)) ?? []).filter(uma => !estado || uma.uf === estado)
    // None or several matches both give null, so a name found in two states is not guessed without
    // the state.
    return achadas.length === 1 ? achadas[0]! : null
  }
}

export function useProcuraDeCidades(): ProcurarCidade {
  const tabela = useItensDaTabela('municipios')
  // Keeps the same function while the table is the same, so memos that depend on it are not
  // recomputed.
  return useMemo(() => procuraDeCidades(tabela), [tabela])
}

export function municipioDaEmpresa({ enderecoPartes, receita }: Empresa, procurar: ProcurarCidade): Cidade | null {
  // The address is taken whole from one source: enderecoPartes if it names a municipality,
  // otherwise receita. Mixing them could pair one city's name with another's code.
  const { municipio, uf, ibge } = enderecoPartes?.municipio ? enderecoPartes : (receita?.endereco ?? {})
  return procurar({ cidade: municipio, uf, ibge })
}

interface Cadastros {
  empresas: readonly Empresa[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
}

/** Primeiro a da empresa, depois as dos postos e as dos clientes. */
export function cidadesDaCasa({ empresas, postos, clientes }: Cadastros, procurar: ProcurarCidade): Cidade[] {
  const cidades = [
    ...empresas.map(empresa => municipioDaEmpresa(empresa, procurar)),
    ...postos.map(({ municipio, uf }) => procurar({ cidade: municipio, uf })),
    ...clientes.map(({ enderecoFiscal }) =>
      procurar({ cidade: enderecoFiscal?.cidade, uf: enderecoFiscal?.uf, ibge: enderecoFiscal?.municipioIbge }),
    ),
  ]
  // The Set compares by identity, which works because procurar returns the same object for the
  // same city: two posts in Niterói leave one entry. Failed lookups are then removed.
  return [...new Set(cidades)].filter(cidade => cidade !== null)
}
