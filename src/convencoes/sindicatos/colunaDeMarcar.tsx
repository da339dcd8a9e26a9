/*
 * Builds the name column of a people table, sortable by the plain name. Rows that podeMarcar
 * accepts get a tick line bound by row id to the caller's selection; the others show the same name
 * and support text with nothing to tick.
 */
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { useMarcados } from '@/data/ui/listas/useMarcados'

interface Pessoa {
  id: string
  nome: string
}

/** A coluna do nome, com a caixa de quem se pode marcar. */
export function colunaDeMarcar<L extends Pessoa>(
  { marca }: ReturnType<typeof useMarcados>,
  podeMarcar: (linha: L) => boolean,
  apoio: (linha: L) => string,
): Coluna<L> {
  return {
    key: 'nome',
    header: 'Pessoa',
    sortable: true,
    accessor: ({ nome }) => nome,
    render: linha =>
      podeMarcar(linha) ? (
        <LinhaDeMarcar {...marca(linha.id)} detalhe={apoio(linha)}>
          {linha.nome}
        </LinhaDeMarcar>
      ) : (
        <ComApoio apoio={[apoio(linha)]}>{linha.nome}</ComApoio>
      ),
  }
}
