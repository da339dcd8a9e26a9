/*
 * Follows the download of what the government already holds for a company and compares it with the
 * fichas. One document gives the overall progress and a collection gives the people searched for;
 * both are read by company id. From them come the status line, the request form, and a choice
 * between the list of people and the rubricas brought in. Opening a person shows the comparison
 * window over the list.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { PropsDaAba } from '../central/useCentral'
import { COLECOES_DA_BAIXA_DO_ESOCIAL as COLECOES } from '../eventos/colecoes'
import { JanelaDaComparacao } from './JanelaDaComparacao'
import { PedidoDaBaixa } from './PedidoDaBaixa'
import { RubricasTrazidas } from './RubricasTrazidas'
import type { BaixaDoEsocial, PessoaDaBaixa } from './tipos'

/**
 * Having no finding is not enough: while there are windows left to search, the person may still
 * turn up.
 */
const naoFoiAchada = ({ achados, janelas }: PessoaDaBaixa) => !achados && !janelas.length

/**
 * Three states: found, even with searches left; not found, once none is left; and searching, in
 * between.
 */
function seloDe(pessoa: PessoaDaBaixa) {
  if (pessoa.achados) return <Selo tom="ok">Achada</Selo>
  return naoFoiAchada(pessoa) ? <Selo tom="atencao">Não achada</Selo> : <Selo>Procurando</Selo>
}

const COLUNAS: readonly Coluna<PessoaDaBaixa>[] = [
  { key: 'nome', header: 'Nome', render: ({ nome }) => nome ?? 'Sem ficha' },
  { key: 'cpf', header: 'CPF', render: ({ cpf }) => formatarCpf(cpf) },
  { key: 'achados', header: 'No governo', sortable: true, render: seloDe },
  { key: 'janelas', header: 'Buscas que faltam', align: 'right', render: ({ janelas }) => janelas.length },
]

const LISTAS = { pessoas: 'Pessoas procuradas', rubricas: 'Rubricas trazidas' }

/**
 * Finished reading reports only how many people were found; the counts of searches and accesses
 * matter only while it runs.
 */
function andamento({ situacao, teto, acessos, rubricas }: BaixaDoEsocial, pessoas: readonly PessoaDaBaixa[]): string {
  const achadas = `${pessoas.filter(({ achados }) => achados).length} de ${pluralizar(pessoas.length, 'pessoa achada', 'pessoas achadas')}`
  if (situacao === 'concluida') return `Leitura terminada: ${achadas}.`
  // Adds the windows still open for the rubricas to those of each person: 2 for the rubricas and
  // people with 3 and 0 make 5.
  const faltam = [rubricas, ...pessoas].reduce((total, { janelas }) => total + janelas.length, 0)
  // The access counter belongs to the day stored with it, so one left from an earlier day counts
  // as 0 today.
  const deHoje = acessos?.dia === hoje() ? acessos.quantos : 0
  return `Lendo: ${achadas}; ${deHoje} de ${teto} acessos usados hoje. Buscas por fazer: ${faltam}, uma por pessoa e por mês, a começar pela admissão e pelo mês mais recente.`
}

export function AbaDaBaixa({ central }: PropsDaAba) {
  const { empresa, podeAgir } = central
  const { data: baixa, carregando, erro } = useDoc<BaixaDoEsocial>(COLECOES.empresas, empresa.id)
  const pessoas = useCollection<PessoaDaBaixa>(COLECOES.pessoas, onde('empresaId', '==', empresa.id))
  const [lista, setLista] = useVistaDaTela('lista', LISTAS)
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const [abertaId, setAbertaId] = useState('')
  // These early returns come after all the hooks, since React needs the same hooks in the same
  // order on every render. An error in either reading is enough to replace the whole tab.
  if (erro || pessoas.erro) return <ErroComTentar mensagem="Não foi possível ler o andamento." />
  if (carregando || pessoas.carregando) return <Esqueleto linhas={4} altura="h-10" />
  // Only the id is kept in state and the person is looked up on each render, so the window shows
  // the current record and goes away if that person leaves the list.
  const aberta = pessoas.data.find(({ id }) => id === abertaId)
  // The CPF is offered to the search both bare and with its mask, so either way of typing finds
  // it. The filter makes a new array, so the sort does not disturb the data that was read. Found
  // people come first, and within each group the order is by name.
  const listadas = pessoas.data
    .filter(({ nome, cpf }) => textoCasa(busca, nome, cpf, formatarCpf(cpf)))
    .sort((a, b) => Number(!a.achados) - Number(!b.achados) || compararTexto(a.nome, b.nome))
  return (
    <>
      <SecaoDaPagina className="flex flex-col gap-3">
        <div>
          <CartaoTitulo>O que o governo já tem</CartaoTitulo>
          <p role="status" className="text-sm text-slate-600">
            {baixa
              ? andamento(baixa, pessoas.data)
              : 'Traz da produção o que outro sistema já mandou, para comparar com as fichas. Pede o certificado da empresa.'}
          </p>
        </div>
        {baixa?.ultimoErro && <Aviso>{baixa.ultimoErro} O sistema tenta de novo sozinho.</Aviso>}
        {podeAgir && <PedidoDaBaixa central={central} baixa={baixa} haNaoAchados={pessoas.data.some(naoFoiAchada)} />}
      </SecaoDaPagina>
      {baixa && <Segmentos rotulo="O que veio" valor={lista} opcoes={LISTAS} aoMudar={setLista} />}
      {baixa && lista === 'rubricas' && <RubricasTrazidas empresaId={empresa.id} />}
      {baixa && lista === 'pessoas' && (
        <>
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder="Nome ou CPF"
            className="max-w-sm"
          />
          <DataTable
            noEndereco
            columns={COLUNAS}
            data={listadas}
            aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
            getRowId={({ id }) => id}
            aoAbrir={({ id }) => setAbertaId(id)}
          />
        </>
      )}
      {aberta && <JanelaDaComparacao pessoa={aberta} podeGravar={podeAgir} aoFechar={() => setAbertaId('')} />}
    </>
  )
}
