/*
 * Shows the margins already calculated for the period by client, by contract or by post, in one
 * table whose columns are shared by the three views. Each view's lines are first brought to a
 * common shape, with an id and a display name added, and the chosen view then picks both its lines
 * and its notices by the same key. The client view alone also has a bar chart and a printable
 * version, which reuses the same named lines.
 */
import { useState } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { ComResultado } from '../../margens/margemClientes'
import { avisosDaMargemDosPostos } from '../../margens/margemPostos'
import { papelMargemPorCliente } from '../../papeis/papelMargemPorCliente'
import { Avisos } from '../quadro/CaixaDoAviso'
import { BotaoDeImprimir } from '../SaidasDoRelatorio'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { Valor } from '../Valor'
import type { AnalisesCalculadas } from './useAnalisesDaDre'

type Linha = ComResultado & { id: string; nome: string }

const VISTAS = { cliente: 'Por cliente', contrato: 'Por contrato', posto: 'Por posto' }

/**
 * Limits the chart only; the table gets the whole list. The ranking is by absolute result, so a
 * loss of 500 comes before a gain of 300, and toSorted works on a copy, which leaves the table's
 * order untouched.
 */
const CLIENTES_NO_GRAFICO = 10

/**
 * Builds a money column. The type of campo accepts only fields of ComResultado whose names end in
 * Centavos, so pointing it at a percentage does not compile.
 */
const dinheiro = (campo: keyof ComResultado & `${string}Centavos`, header: string): Coluna<Linha> => ({
  key: campo,
  header,
  align: 'right',
  sortable: true,
  // The accessor hands over raw cents and render the formatted cell, so anything that compares
  // accessor values compares numbers, not text.
  accessor: linha => linha[campo],
  render: linha => <Valor centavos={linha[campo]} />,
})

const COLUNAS: Coluna<Linha>[] = [
  { key: 'nome', header: 'Nome', sortable: true, accessor: ({ nome }) => nome, render: ({ nome }) => nome },
  dinheiro('receitaCentavos', 'Receita'),
  dinheiro('custoDiretoCentavos', 'Custo direto'),
  dinheiro('margemDiretaCentavos', 'Margem direta'),
  dinheiro('rateioCentavos', 'Rateio da sede'),
  dinheiro('resultadoCentavos', 'Resultado'),
  {
    key: 'pct',
    header: '%',
    align: 'right',
    sortable: true,
    // The percentage has its own column definition because it is not an amount in cents and needs
    // another formatter.
    accessor: linha => linha.resultadoPct,
    render: linha => formatarPercentual(linha.resultadoPct, 1),
  },
]

interface Props {
  analises: AnalisesCalculadas
  cadastros: CadastrosDosRelatorios
  filtros: string[]
}

export function MargensDaDre({
  analises: { clientes, contratos, postos, estimativas },
  cadastros: { nomeDe, marca },
  filtros,
}: Props) {
  // The view is also the key of the DataTable, so changing it mounts a new table and no state kept
  // inside the old one carries over.
  const [vista, setVista] = useState<keyof typeof VISTAS>('cliente')
  const cliente = (id: string) => nomeDe('cliente', id) ?? '—'
  // Groups the lines by post to learn which posts appear more than once. The groups come from the
  // same lines that are read back below, so the lookup there finds a group for each of them.
  const linhasDoPosto = agruparPor(postos.linhas, ({ postoId }) => postoId)
  // A post with lines for two clients shows the client's name after its own on both; a post with a
  // single line shows just its name. The post id would repeat in the first case, so the row id
  // joins post and client.
  const linhas = {
    cliente: clientes.linhas.map(linha => ({ ...linha, id: linha.clienteId, nome: cliente(linha.clienteId) })),
    contrato: contratos.linhas.map(linha => ({
      ...linha,
      id: linha.contratoId,
      nome: `${cliente(linha.clienteId)} · contrato ${linha.contratoNumero}`,
    })),
    posto: postos.linhas.map(linha => ({
      ...linha,
      id: `${linha.postoId} ${linha.clienteId}`,
      nome:
        linhasDoPosto.get(linha.postoId)!.length > 1
          ? `${linha.postoNome} · ${cliente(linha.clienteId)}`
          : linha.postoNome,
    })),
  }
  // When this is 0 the contract view gets no notice; otherwise the notice gives the amount and
  // names the posts involved.
  const semContrato = contratos.custoSemContratoCentavos
  const avisos = {
    cliente: clientes.avisos,
    contrato: semContrato
      ? [
          `${formatarCentavos(semContrato)} de custo estão em postos sem contrato: ${contratos.postosSemContrato.join(', ')}.`,
        ]
      : [],
    posto: [avisosDaMargemDosPostos(postos)].filter(Boolean),
  }
  return (
    <Cartao className="flex flex-col gap-3">
      <CartaoTitulo
        acoes={
          <>
            <Segmentos rotulo="Margem" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
            {vista === 'cliente' && (
              <BotaoDeImprimir
                html={() =>
                  papelMargemPorCliente({
                    ...clientes,
                    semFolha: estimativas.semFolha,
                    linhas: linhas.cliente,
                    filtros,
                    marca,
                  })
                }
              />
            )}
          </>
        }
      >
        Margens
      </CartaoTitulo>
      {vista === 'cliente' && linhas.cliente.length > 0 && (
        <ListaDeBarras
          linhas={linhas.cliente
            .toSorted((a, b) => Math.abs(b.resultadoCentavos) - Math.abs(a.resultadoCentavos))
            .slice(0, CLIENTES_NO_GRAFICO)
            .map(({ nome, resultadoCentavos }) => ({ rotulo: nome, valor: resultadoCentavos }))}
        />
      )}
      <DataTable<Linha>
        key={vista}
        columns={COLUNAS}
        data={linhas[vista]}
        getRowId={({ id }) => id}
        emptyMessage="Sem receita nem custo no período."
      />
      <Avisos avisos={avisos[vista]} />
    </Cartao>
  )
}
