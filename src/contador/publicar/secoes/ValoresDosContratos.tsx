/*
 * Lists the active contracts of the company with their service and the values that apply only to
 * them. Exceptions, published or in the draft, are grouped by contract id once and then looked up
 * by each row. The editor opens with its scope fixed to the chosen contract and with all the keys
 * of this screen, so it asks the user which information to set.
 */
import { useState } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { vigenciaEmTexto } from '../../pecas/vigenciaEmTexto'
import { catalogoDeChaves, chavesDaTela } from '../../valores/chaves'
import { AvisoDaLinhaDeBase } from '../AvisoDaLinhaDeBase'
import type { ContratoAEscolher } from '../opcoes'
import { EditorDoValor } from './EditorDoValor'
import { TelaDeValores, ValoresNaCelula } from './TelaDeValores'
import { useEdicaoDeValores } from './useEdicaoDeValores'

/**
 * Computed once when the module loads, as it depends only on the catalogue and not on the company.
 */
const CHAVES = chavesDaTela('contratos', catalogoDeChaves)

const AJUDA =
  'Sem exceção, o contrato segue o que vale para a empresa. Quem escolhe o serviço de cada contrato (o enquadramento fiscal) é a equipe do cliente: diga a ela qual deve ser.'

export function ValoresDosContratos() {
  const edicao = useEdicaoDeValores()
  // Holds the contract id, not a key as in the section screen, because here the key is chosen
  // inside the editor.
  const [editando, setEditando] = useState<string | null>(null)
  // The filter creates a new array, so the sort doesn't reorder the list held in the shared
  // editing state.
  const contratos = edicao.opcoes.contratos.filter(({ ativo }) => ativo).sort((a, b) => compararTexto(a.nome, b.nome))
  const aVista = contratos.filter(({ nome, cliente }) => textoCasa(edicao.endereco.filtros.busca ?? '', nome, cliente))
  const excecoes = agruparPor(
    [...edicao.publicados, ...edicao.itens].filter(({ escopo }) => escopo.tipo === 'contrato'),
    ({ escopo }) => escopo.id,
  )
  // Gives undefined both when the contract has no service and when its id is not among the
  // company's services; in either case the row shows the warning seal.
  const servicoDo = ({ servicoId }: ContratoAEscolher) =>
    edicao.opcoes.servicos.find(({ id }) => id === servicoId)?.nome
  const colunas: Coluna<ContratoAEscolher>[] = [
    { key: 'nome', header: 'Contrato', render: ({ nome, cliente }) => <ComApoio apoio={[cliente]}>{nome}</ComApoio> },
    {
      key: 'servico',
      header: 'Serviço',
      sortable: true,
      // Sorting needs text while the cell shows an element, so a contract without a service is
      // sorted as an empty string.
      accessor: contrato => servicoDo(contrato) ?? '',
      render: contrato => (
        <span className="whitespace-normal">
          {servicoDo(contrato) ?? <Selo tom="atencao">Sem enquadramento fiscal</Selo>}
        </span>
      ),
    },
    {
      key: 'excecoes',
      header: 'Exceções',
      // Values of different keys share this cell, so the line below each one names its key as well
      // as its period.
      render: ({ id }) => (
        <ValoresNaCelula
          valores={excecoes.get(id) ?? []}
          apoio={({ chave, vigencia }) => `${edicao.nomes.chave(chave)} · ${vigenciaEmTexto(vigencia)}`}
          vazio="Segue a empresa"
        />
      ),
    },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      render: ({ id, nome }) => (
        <Botao
          variante="escritorio"
          aria-label={`Informar exceção do contrato ${nome}`}
          onClick={() => setEditando(id)}
        >
          Informar exceção
        </Botao>
      ),
    },
  ]
  // The empty message looks at the list before the search, separating "no match" from a company
  // without active contracts.
  return (
    <TelaDeValores edicao={edicao} ajuda={AJUDA} mostrando={aVista.length} total={contratos.length}>
      <AvisoDaLinhaDeBase />
      <DataTable
        columns={colunas}
        data={aVista}
        getRowId={({ id }) => id}
        emptyMessage={contratos.length ? 'Nenhum contrato com esta busca.' : 'Esta empresa não tem contrato ativo.'}
      />
      {editando && (
        <EditorDoValor
          edicao={edicao}
          chaves={CHAVES}
          escopoFixo={{ tipo: 'contrato', id: editando }}
          aoFechar={() => setEditando(null)}
        />
      )}
    </TelaDeValores>
  )
}
