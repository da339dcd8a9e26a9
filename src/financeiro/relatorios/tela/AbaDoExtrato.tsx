/*
 * Shows the statement of one client or supplier: opening balance, movements and documents still
 * open. The side chosen in the filters decides which list is offered, and the option picked there
 * becomes the key of the calculation. Without a key or with a reversed period there is no
 * statement, and the same null blocks printing, CSV and e-mail. Screen, paper and spreadsheet all
 * read the one memoized result.
 */
import { useMemo } from 'react'
import { dataDoPapel } from '@/data/papel/blocos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { ListaDoFiltro } from '@/data/ui/listas/filtros'
import { nomeDaOpcao } from '@/data/ui/listas/opcoes'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { Avisos } from '../../demonstrativos/quadro/CaixaDoAviso'
import {
  type DocumentoEmAberto,
  type ExtratoDeTerceiro,
  extratoDeTerceiro,
  type LinhaDoExtrato,
} from '../extratoDeTerceiro'
import {
  destaquesDoExtrato,
  dinheiroSeHouver,
  movimentoDoExtrato,
  PALAVRAS_DO_EXTRATO,
  papelDoExtratoDeTerceiro,
  textoDoAtraso,
  textoDoVencimento,
  tituloDosAbertos,
} from '../papelDoExtratoDeTerceiro'
import { planilhaDoExtrato } from '../planilhas'
import { BarraDoPapel } from './BarraDoPapel'
import { listaDoFiltro, type PropsDaAba, recorteEmPalavras } from './filtros'
import { Bloco, colunaDeNumero, colunaDeTexto, EscolhaDoLado, FiltrosDaAba } from './pecas'

/**
 * Asks only for the two fields it reads, so it fits both the movement lines and the open
 * documents.
 */
const DO_DOCUMENTO: Coluna<{ documento: string; descricao: string }>[] = [
  { key: 'documento', header: 'Documento', accessor: ({ documento }) => documento },
  colunaDeTexto('Histórico', ({ descricao }) => descricao),
]

/**
 * Red follows `vencido`, not the date: an invoice still waiting for acceptance can be past its
 * estimated due date without being overdue.
 */
const COLUNAS_DOS_ABERTOS: Coluna<DocumentoEmAberto>[] = [
  ...DO_DOCUMENTO,
  colunaDeNumero('Emissão', ({ emissao }) => dataDoPapel(emissao)),
  colunaDeNumero('Vencimento', textoDoVencimento),
  colunaDeNumero('Atraso', um => <span className={um.vencido ? 'text-red-700' : undefined}>{textoDoAtraso(um)}</span>),
  colunaDeNumero('Saldo', ({ saldoCentavos }) => formatarCentavos(saldoCentavos)),
]

function Extrato({ x }: { x: ExtratoDeTerceiro }) {
  // The words for what raises and what lowers the balance change between client and supplier,
  // which is why the movement columns are built in here and not as a constant.
  const { aumento, reducao } = PALAVRAS_DO_EXTRATO[x.tipo]
  // `final` goes to the table as its total row, apart from `linhas`, so it is not one of the rows
  // being paged.
  const { linhas, final } = movimentoDoExtrato(x)
  // The row id is the position found by `indexOf`, which compares by identity. The table must
  // therefore receive the same objects as `linhas`; copies would all get -1 and share one id.
  const colunas: Coluna<LinhaDoExtrato>[] = [
    { key: 'data', header: 'Data', accessor: ({ data }) => dataDoPapel(data) },
    ...DO_DOCUMENTO,
    colunaDeNumero(aumento, linha => dinheiroSeHouver(linha.aumentoCentavos)),
    colunaDeNumero(`${reducao} / abatido`, linha => dinheiroSeHouver(linha.reducaoCentavos)),
    colunaDeNumero('Juros e multa', linha => dinheiroSeHouver(linha.encargosCentavos)),
    colunaDeNumero('Saldo', linha => formatarCentavos(linha.saldoCentavos)),
  ]
  return (
    <>
      <Indicadores itens={destaquesDoExtrato(x)} />
      <DataTable
        columns={colunas}
        data={linhas}
        total={final}
        pageSize={50}
        getRowId={linha => String(linhas.indexOf(linha))}
      />
      {x.emAberto.length > 0 && (
        <Bloco titulo={tituloDosAbertos(x)}>
          <DataTable<DocumentoEmAberto> columns={COLUNAS_DOS_ABERTOS} data={x.emAberto} getRowId={({ id }) => id} />
        </Bloco>
      )}
      <Avisos avisos={x.avisos} />
    </>
  )
}

export function AbaDoExtrato(aba: PropsDaAba) {
  const { dados, filtros } = aba
  const { faturas, despesas, contratos, nomes, marca } = dados
  const deCliente = filtros.lado === 'clientes'
  const tipo = deCliente ? 'cliente' : 'fornecedor'
  // Client and supplier are separate filter fields, so the key read always belongs to the side on
  // display.
  const lista = listaDoFiltro(aba, deCliente ? 'clienteId' : 'fornecedor')
  const chave = lista.valor
  // Null stands for nothing chosen or a reversed period. `filtros` is a dependency as a whole, so
  // any filter change recomputes the statement.
  const x = useMemo(
    () =>
      chave && filtros.de <= filtros.ate
        ? extratoDeTerceiro(tipo, chave, { filtros, faturas, despesas, contratos })
        : null,
    [tipo, chave, filtros, faturas, despesas, contratos],
  )
  // The name comes from the option list; a key no longer among the options gives an empty name
  // instead of failing.
  const nome = nomeDaOpcao(lista.opcoes, chave) ?? ''
  const documento = deCliente ? nomes.clienteDoc(chave) : nomes.fornecedorDoc(chave)
  const recorte = recorteEmPalavras(aba, [lista])
  // The `x!` in the print and CSV callbacks holds only because `desabilitado` includes `!x`;
  // removing that condition would let them run on null. The suggested e-mail is looked up by id,
  // so a supplier known just by name, with a key such as "nome:Zé", gets no suggestion unless a
  // record has that id.
  return (
    <>
      <FiltrosDaAba {...aba}>
        <EscolhaDoLado {...aba} />
        <div className="col-span-2 sm:*:w-80">
          <ListaDoFiltro {...lista} todos="Escolha…" />
        </div>
      </FiltrosDaAba>
      <BarraDoPapel
        relatorio="extrato-terceiro"
        recorte={recorte}
        montarHtml={() => papelDoExtratoDeTerceiro({ x: x!, nome, documento, filtros: recorte, marca })}
        csv={() => planilhaDoExtrato(x!)}
        sugestoes={(deCliente ? dados.clientes : dados.fornecedores).find(({ id }) => id === chave)?.email}
        desabilitado={dados.carregando || !!dados.erro || !x}
      />
      <AguardarLeitura leitura={dados} oQue="os lançamentos">
        {x && <Extrato x={x} />}
        {!chave && (
          <Vazio
            titulo={`Escolha o ${tipo}`}
            dica="O extrato mostra o saldo anterior, cada movimento e o que ficou em aberto."
          />
        )}
      </AguardarLeitura>
    </>
  )
}
