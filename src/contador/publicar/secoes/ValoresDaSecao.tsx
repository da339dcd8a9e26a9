/*
 * Lists the catalogue keys that belong to the current screen, putting the law's value beside the
 * accountant's own. The area's current screen decides which keys appear, so one component serves
 * several sections. Published and draft values both come from the shared editing state, and the
 * button of a row chooses the key that the editor opens with.
 */
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { textoCasa } from '@/data/ui/listas/busca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { useArea } from '../../entrar/area'
import { LinkDaArea } from '../../pecas/TelaDaCentral'
import { type ChaveDoCatalogo, catalogoDeChaves, chavesDaTela } from '../../valores/chaves'
import { AvisoDaLinhaDeBase } from '../AvisoDaLinhaDeBase'
import { quandoEOnde } from '../textosDoItem'
import { EditorDoValor } from './EditorDoValor'
import { TelaDeValores, ValoresNaCelula } from './TelaDeValores'
import { type EdicaoDeValores, useEdicaoDeValores } from './useEdicaoDeValores'
import { ValorDaLeiHoje } from './ValorDaLeiHoje'

const AJUDA =
  'O que você informa vai para um rascunho e só vale depois de publicado. O valor de um contrato vence o do serviço, que vence o da empresa; sem nenhum, vale a lei.'

/**
 * Published contract values are summarised as a count linking to the contracts screen, which keeps
 * the cell short. Draft items are filtered by key alone, so a contract exception still in the
 * draft is listed here in full.
 */
function DoContador({ chave, edicao }: { chave: string; edicao: EdicaoDeValores }) {
  const publicados = edicao.publicados.filter(valor => valor.chave === chave)
  // Counts contracts, not values: two published periods for the same contract make one exception.
  const excecoes = new Set(publicados.filter(({ escopo }) => escopo.tipo === 'contrato').map(({ escopo }) => escopo.id))
  return (
    <div>
      <ValoresNaCelula
        valores={[
          ...publicados.filter(({ escopo }) => escopo.tipo !== 'contrato'),
          ...edicao.itens.filter(item => item.chave === chave),
        ]}
        apoio={valor => quandoEOnde(valor, edicao.nomes)}
        vazio="Nada publicado"
      />
      {excecoes.size > 0 && (
        <p className="text-xs">
          <LinkDaArea tela="contratos">
            {quantidadeComNome(excecoes.size, 'contrato com exceção', 'contratos com exceção')}
          </LinkDaArea>
        </p>
      )}
    </div>
  )
}

export function ValoresDaSecao() {
  const edicao = useEdicaoDeValores()
  const [editando, setEditando] = useState<ChaveDoCatalogo | null>(null)
  const chaves = chavesDaTela(useArea().tela, catalogoDeChaves)
  // The search accepts the label or the key itself.
  const aVista = chaves.filter(({ rotulo, chave }) => textoCasa(edicao.endereco.filtros.busca ?? '', rotulo, chave))
  const colunas: Coluna<ChaveDoCatalogo>[] = [
    {
      key: 'rotulo',
      header: 'Informação',
      render: ({ rotulo }) => <span className="whitespace-normal">{rotulo}</span>,
    },
    { key: 'lei', header: 'A lei hoje', render: info => <ValorDaLeiHoje info={info} /> },
    { key: 'valor', header: 'O seu valor', render: ({ chave }) => <DoContador chave={chave} edicao={edicao} /> },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      render: info => (
        <Botao variante="escritorio" aria-label={`Informar ${info.rotulo}`} onClick={() => setEditando(info)}>
          Informar
        </Botao>
      ),
    },
  ]
  // The total is taken before the search and the shown count after it. The editor exists only
  // while a key is chosen, so closing it discards its form and the next row starts afresh from the
  // draft.
  return (
    <TelaDeValores edicao={edicao} ajuda={AJUDA} mostrando={aVista.length} total={chaves.length}>
      <AvisoDaLinhaDeBase />
      <DataTable
        columns={colunas}
        data={aVista}
        getRowId={({ chave }) => chave}
        emptyMessage="Nenhuma informação com esta busca."
      />
      {editando && <EditorDoValor edicao={edicao} chaves={[editando]} aoFechar={() => setEditando(null)} />}
    </TelaDeValores>
  )
}
