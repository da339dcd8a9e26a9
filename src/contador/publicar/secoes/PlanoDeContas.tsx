import { useState } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { textoCasa } from '@/data/ui/listas/busca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { vigenciaEmTexto } from '../../pecas/vigenciaEmTexto'
import { type ChaveDoCatalogo, chavesDaTela } from '../../valores/chaves'
import { chavesDoDePara, type DeParaDaConta, rotuloDaNatureza } from '../../valores/dePara'
import type { ItemDoRascunho } from '../../valores/tipos'
import { DeParaDaCategoria } from './DeParaDaCategoria'
import { TelaDeValores, ValoresNaCelula } from './TelaDeValores'
import { useEdicaoDeValores } from './useEdicaoDeValores'

const AJUDA =
  'Diga em que conta do seu plano cai cada categoria. A exportação recusa o mês que tiver um lançamento em categoria sem conta publicada.'

const SITUACAO = {
  chave: 'situacao',
  rotulo: 'Situação',
  opcoes: [
    { valor: 'sem_conta', rotulo: 'Sem conta' },
    { valor: 'com_conta', rotulo: 'Com conta' },
  ],
}

const nomeDa = ({ rotulo }: ChaveDoCatalogo) => rotulo.replace(/^De-para: /, '')

function detalhesDaConta({ valor, vigencia }: Pick<ItemDoRascunho, 'valor' | 'vigencia'>): string {
  const conta = valor as DeParaDaConta
  return `${rotuloDaNatureza(conta.natureza_ecd)} · referencial ${conta.referencial_lr_lp} · ${vigenciaEmTexto(vigencia)}`
}

export function PlanoDeContas() {
  const edicao = useEdicaoDeValores()
  const [editando, setEditando] = useState<ChaveDoCatalogo | null>(null)
  const { busca = '', situacao } = edicao.endereco.filtros
  const chaves = chavesDaTela('contas', chavesDoDePara(edicao.opcoes.categorias))
  const porChave = agruparPor([...edicao.publicados, ...edicao.itens], ({ chave }) => chave)
  const aVista = chaves.filter(info => {
    const contas = (porChave.get(info.chave) ?? []).map(({ valor }) => (valor as DeParaDaConta).conta_do_escritorio)
    return situacao !== (contas.length ? 'sem_conta' : 'com_conta') && textoCasa(busca, nomeDa(info), ...contas)
  })
  const colunas: Coluna<ChaveDoCatalogo>[] = [
    { key: 'nome', header: 'Categoria', render: info => <span className="whitespace-normal">{nomeDa(info)}</span> },
    {
      key: 'conta',
      header: 'No plano do escritório',
      render: ({ chave }) => (
        <ValoresNaCelula valores={porChave.get(chave) ?? []} apoio={detalhesDaConta} vazio="Sem conta" />
      ),
    },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      render: info => (
        <Botao
          variante="escritorio"
          aria-label={`Informar a conta de ${nomeDa(info)}`}
          onClick={() => setEditando(info)}
        >
          Informar a conta
        </Botao>
      ),
    },
  ]
  return (
    <TelaDeValores
      edicao={edicao}
      ajuda={AJUDA}
      definicoes={[SITUACAO]}
      mostrando={aVista.length}
      total={chaves.length}
    >
      <DataTable
        columns={colunas}
        data={aVista}
        getRowId={({ chave }) => chave}
        pageSize={50}
        emptyMessage="Nenhuma categoria com estes filtros."
      />
      {editando && (
        <DeParaDaCategoria
          linha={{
            info: editando,
            rascunho: edicao.itens.find(({ chave }) => chave === editando.chave)?.valor,
            publicado: edicao.publicados.findLast(({ chave }) => chave === editando.chave),
          }}
          rascunhoId={edicao.rascunho.id}
          aoFechar={() => setEditando(null)}
        />
      )}
    </TelaDeValores>
  )
}
