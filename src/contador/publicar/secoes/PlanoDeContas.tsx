/*
 * Lists the company's categories with the account each one falls into, and opens the editor for
 * one of them. Published accounts are first split by whether their author still serves the
 * company. Those of former accountants don't count as an account here; they appear as a reminder
 * and can be carried into the draft together. What remains is merged with the draft items by key,
 * and both the filters and the table read from that grouping.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import type { ItemDoRascunho, ValorDoContador } from '@/data/contador/valorDoContador'
import { agruparPor } from '@/data/empresa/agruparPor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { textoCasa } from '@/data/ui/listas/busca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { useArea } from '../../entrar/area'
import { contasDeOutros } from '../../exportar/contasDoMes'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../../pecas/acoes'
import { vigenciaEmTexto } from '../../pecas/vigenciaEmTexto'
import { type ChaveDoCatalogo, chavesDaTela } from '../../valores/chaves'
import { chavesDoDePara, type DeParaDaConta, rotuloDaNatureza } from '../../valores/dePara'
import { mudarRascunho } from '../chamadas'
import { DeParaDaCategoria } from './DeParaDaCategoria'
import { TelaDeValores, ValoresNaCelula } from './TelaDeValores'
import { useEdicaoDeValores } from './useEdicaoDeValores'

const AJUDA =
  'Diga em que conta do seu plano cai cada categoria. A exportação recusa o mês que tiver um lançamento em categoria sem conta publicada.'

const SITUACAO = {
  chave: 'situacao',
  rotulo: 'Situação',
  opcoes: { sem_conta: 'Sem conta', com_conta: 'Com conta' },
}

const nomeDa = ({ rotulo }: ChaveDoCatalogo) => rotulo.replace(/^De-para: /, '')

/**
 * The casts here rely on this screen's keys holding account mappings as their values.
 */
function detalhesDaConta({ valor, vigencia }: Pick<ItemDoRascunho, 'valor' | 'vigencia'>): string {
  const conta = valor as DeParaDaConta
  return `${rotuloDaNatureza(conta.natureza_ecd)} · referencial ${conta.referencial_lr_lp} · ${vigenciaEmTexto(vigencia)}`
}

const semConta = (antes: ValorDoContador | undefined): string =>
  antes ? `Sem conta (antes, ${(antes.valor as DeParaDaConta).conta_do_escritorio})` : 'Sem conta'

/**
 * Offers to copy the former accounts into the draft in one step. The request carries only the
 * company, the draft and its title, not the list of accounts, and nothing is published by it.
 */
function ContasDeAntes({ rascunhoId }: { rascunhoId: string }) {
  const { orgId, empresaId, empresaNome } = useArea()
  const { indo, erro, rodar } = useAcaoDaCentral()
  const pedido = { orgId, empresaId, loteId: rascunhoId, titulo: `Rascunho — ${empresaNome}` }
  const manter = () => mudarRascunho({ acao: 'manter-contas', ...pedido })
  const botao = (
    <BotaoDaCentral variant="neutral" ocupado={!!indo} onClick={() => rodar('manter', manter, 'manter as contas')}>
      Manter as contas de antes
    </BotaoDaCentral>
  )
  return (
    <>
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      <Aviso acoes={botao}>
        As contas publicadas por quem já não atende a empresa não entram nos lotes. Se o seu plano de contas é o mesmo,
        passe-as todas ao rascunho e publique-as.
      </Aviso>
    </>
  )
}

export function PlanoDeContas() {
  const edicao = useEdicaoDeValores()
  const [editando, setEditando] = useState<ChaveDoCatalogo | null>(null)
  const { busca = '', situacao } = edicao.endereco.filtros
  const chaves = chavesDaTela('contas', chavesDoDePara(edicao.opcoes.categorias))
  const deOutros = contasDeOutros(edicao.publicados, edicao.opcoes.responsaveis, hoje())
  // A category that already has a draft item needs no carrying over, so the notice disappears once
  // every former account is covered.
  const porManter = deOutros.filter(({ chave }) => !edicao.itens.some(item => item.chave === chave))
  // The includes test compares object identity, so contasDeOutros has to return the very objects
  // it received; copies would slip through and count as valid accounts.
  const porChave = agruparPor(
    [...edicao.publicados.filter(um => !deOutros.includes(um)), ...edicao.itens],
    ({ chave }) => chave,
  )
  // An account still in the draft counts as "com conta", while one from a former accountant counts
  // as "sem conta". The search also looks at the account numbers, so typing "4.1.01" finds the
  // categories mapped there.
  const aVista = chaves.filter(info => {
    const contas = (porChave.get(info.chave) ?? []).map(({ valor }) => (valor as DeParaDaConta).conta_do_escritorio)
    // Compares with the opposite state: a category with an account is hidden only under
    // "sem_conta", one without only under "com_conta". With no filter chosen, neither is hidden.
    return situacao !== (contas.length ? 'sem_conta' : 'com_conta') && textoCasa(busca, nomeDa(info), ...contas)
  })
  const colunas: Coluna<ChaveDoCatalogo>[] = [
    { key: 'nome', header: 'Categoria', render: info => <span className="whitespace-normal">{nomeDa(info)}</span> },
    {
      key: 'conta',
      header: 'No plano do escritório',
      render: ({ chave }) => (
        <ValoresNaCelula
          valores={porChave.get(chave) ?? []}
          apoio={detalhesDaConta}
          vazio={semConta(deOutros.find(um => um.chave === chave))}
        />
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
  // The published value given to the window is searched among all published ones, former
  // accountants' included, so their account comes already filled in. With several for one key, the
  // last in the list is taken.
  return (
    <TelaDeValores
      edicao={edicao}
      ajuda={AJUDA}
      definicoes={[SITUACAO]}
      mostrando={aVista.length}
      total={chaves.length}
    >
      {porManter.length > 0 && <ContasDeAntes rascunhoId={edicao.rascunho.id} />}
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
