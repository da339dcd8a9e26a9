/*
 * Shows how long the company takes to receive and to pay, with the cycle between the two, month by
 * month and by client and supplier. Both sides are computed together from one set of filters, so
 * there is no side to choose here. When the period cannot be measured the result has no current
 * month: figures and buttons are withheld, but the notices still appear and say why.
 */
import { useMemo } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { ListaDoFiltro } from '@/data/ui/listas/filtros'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { Avisos } from '../../demonstrativos/quadro/CaixaDoAviso'
import { destaquesDosPrazos, papelDosPrazosMedios } from '../papelDosPrazosMedios'
import { planilhaDosPrazos } from '../planilhas'
import type { PrazoDoGrupo, PrazoRealizado } from '../prazoRealizado'
import { emDias, fraseDoCiclo, type PrazoDaCompetencia, prazosMedios } from '../prazosMedios'
import { BarraDoPapel } from './BarraDoPapel'
import { listaDoFiltro, type PropsDaAba, recorteEmPalavras } from './filtros'
import { Bloco, colunaDeNumero, colunaDeTexto, FiltrosDaAba, IncluirAFolha } from './pecas'

/**
 * The open balances sit beside the terms because each term is derived from its balance; the cycle
 * is PMR minus PMP, as in 63 - 32 = 31.
 */
const COLUNAS_DOS_MESES: Coluna<PrazoDaCompetencia>[] = [
  colunaDeTexto('Competência', ({ competencia }) => mesBr(competencia)),
  colunaDeNumero('A receber no fim', ({ pmr }) => formatarCentavos(pmr.abertoCentavos)),
  colunaDeNumero('PMR', ({ pmr }) => emDias(pmr.dias)),
  colunaDeNumero('A pagar no fim', ({ pmp }) => formatarCentavos(pmp.abertoCentavos)),
  colunaDeNumero('PMP', ({ pmp }) => emDias(pmp.dias)),
  colunaDeNumero('Ciclo', ({ cicloDias }) => emDias(cicloDias)),
]

/**
 * A null delay counts as zero just for choosing the color, while `emDias` still receives the null.
 * So 5 days is red, and -1 (paid early), 0 and null stay plain.
 */
const NUMEROS_DO_GRUPO: Coluna<PrazoDoGrupo>[] = [
  colunaDeNumero('Principal', ({ principalCentavos }) => formatarCentavos(principalCentavos)),
  colunaDeNumero('Prazo', ({ prazoMedioDias }) => emDias(prazoMedioDias)),
  colunaDeNumero('Atraso', ({ atrasoMedioDias: dias }) =>
    (dias ?? 0) > 0 ? <b className="font-semibold text-red-700">{emDias(dias)}</b> : emDias(dias),
  ),
]

/**
 * The total has no key or name of its own; adding both gives it the shape of a group, so the same
 * columns can draw the last row. `lado` is the column header and, in lower case, part of the empty
 * message, so it has to be a singular noun.
 */
const TabelaDoLado = ({ lado, grupos, total }: { lado: string; grupos: PrazoDoGrupo[]; total: PrazoRealizado }) => (
  <DataTable
    columns={[colunaDeTexto<PrazoDoGrupo>(lado, ({ nome }) => nome), ...NUMEROS_DO_GRUPO]}
    data={grupos}
    total={{ ...total, chave: 'total', nome: 'Total' }}
    getRowId={({ chave }) => chave}
    emptyMessage={`Nenhum ${lado.toLowerCase()} recebeu ou pagou no período.`}
  />
)

export function AbaDosPrazos(aba: PropsDaAba) {
  const { dados, filtros } = aba
  const { faturas, despesas, contratos, nomes, marca } = dados
  // `nomes` is a dependency because the groups carry names already resolved: if the registers
  // change, the tables must be rebuilt even with the same entries.
  const r = useMemo(
    () => prazosMedios({ filtros, faturas, despesas, contratos }, nomes),
    [filtros, faturas, despesas, contratos, nomes],
  )
  // `as const` keeps the literal field names that `listaDoFiltro` receives; without it they would
  // widen to plain strings.
  const listas = (['clienteId', 'fornecedor', 'postoId', 'centroCustoId'] as const).map(um => listaDoFiltro(aba, um))
  const recorte = recorteEmPalavras(aba, listas, filtros.incluirFolha ? 'Com a folha' : 'Sem a folha')
  // Null means the cycle could not be measured, which is different from a cycle of zero days.
  const ciclo = r.atual?.cicloDias ?? null
  // A positive cycle means money goes out before it comes in, so 31 raises the attention tone;
  // zero, negative and null stay informative. The notices are placed outside the `r.atual`
  // condition because a reversed period produces a notice and nothing else to show.
  return (
    <>
      <FiltrosDaAba {...aba}>
        {listas.map(lista => (
          <ListaDoFiltro key={lista.rotulo} {...lista} />
        ))}
        <IncluirAFolha {...aba} />
      </FiltrosDaAba>
      <BarraDoPapel
        relatorio="relatorio-prazos-medios"
        recorte={recorte}
        montarHtml={() => papelDosPrazosMedios({ r, filtros: recorte, marca })}
        csv={() => planilhaDosPrazos(r)}
        desabilitado={dados.carregando || !!dados.erro || !r.atual}
      />
      <AguardarLeitura leitura={dados} oQue="os lançamentos">
        <AvisoDeParteDosClientes />
        {r.atual && (
          <>
            <Indicadores itens={destaquesDosPrazos(r)} />
            <Aviso gravidade={(ciclo ?? 0) > 0 ? 'atencao' : 'info'}>{fraseDoCiclo(ciclo)}</Aviso>
            <Bloco titulo="Evolução mês a mês (leitura de balanço)">
              <DataTable columns={COLUNAS_DOS_MESES} data={r.meses} pageSize={24} getRowId={mes => mes.competencia} />
              <p className="text-xs text-slate-600">
                <b>Como se mede:</b> {r.atual.pmr.formula}. {r.atual.pmp.formula}.
              </p>
            </Bloco>
            <Bloco titulo="Clientes — do que mais demora ao que menos">
              <TabelaDoLado lado="Cliente" grupos={r.porCliente} total={r.recebimento} />
            </Bloco>
            <Bloco titulo="Fornecedores — pagamento">
              <TabelaDoLado lado="Fornecedor" grupos={r.porFornecedor} total={r.pagamento} />
            </Bloco>
          </>
        )}
        <Avisos avisos={r.avisos} />
      </AguardarLeitura>
    </>
  )
}
