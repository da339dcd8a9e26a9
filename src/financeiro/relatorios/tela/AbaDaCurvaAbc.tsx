/*
 * Shows the ABC curve of clients or suppliers with its filters, print, CSV and e-mail buttons. The
 * tab joins ordinary entries with those coming from events, computes one curve from them and hands
 * that same result to the screen, the printed page and the spreadsheet, so the three start from
 * equal figures. The chosen side decides which filters and notices appear.
 */
import { useMemo } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { CampoDeFiltro, ListaDoFiltro } from '@/data/ui/listas/filtros'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { contadosDuasVezes } from '@/eventos/livros/contadosDuasVezes'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { Avisos } from '../../demonstrativos/quadro/CaixaDoAviso'
import { Escolha } from '../../demonstrativos/quadro/camposDoFiltro'
import { REGIMES } from '../../demonstrativos/quadro/filtros'
import { Valor } from '../../demonstrativos/Valor'
import { type ClasseAbc, type CurvaAbc, curvaAbc, type ItemAbc } from '../curvaAbc'
import { classeDeAntes, destaquesDaCurva, NOME_DO_LADO, papelDaCurvaAbc, tituloDosQueSairam } from '../papelDaCurvaAbc'
import { planilhaDaCurva } from '../planilhas'
import { BarraDoPapel } from './BarraDoPapel'
import { listaDoFiltro, type PropsDaAba, recorteEmPalavras } from './filtros'
import { Bloco, colunaDeNumero, colunaDeTexto, EscolhaDoLado, FiltrosDaAba, IncluirAFolha } from './pecas'

/**
 * Typed as a full Record, so a new class does not compile until it gets a tone.
 */
const TONS: Record<ClasseAbc, Tom> = { A: 'ok', B: 'info', C: 'neutro' }

/**
 * Kept outside the component because these columns do not depend on the side; only the name column
 * does, and `Curva` puts it in front.
 */
const NUMEROS_DO_ITEM: Coluna<ItemAbc>[] = [
  colunaDeNumero('Classe', ({ classe }) => (
    <Selo semPonto tom={TONS[classe]}>
      {classe}
    </Selo>
  )),
  colunaDeNumero('Valor', ({ valorCentavos }) => <Valor centavos={valorCentavos} />),
  colunaDeNumero('%', ({ pct }) => formatarPercentual(pct, 1)),
  colunaDeNumero('Acumulado', ({ acumuladoPct }) => formatarPercentual(acumuladoPct, 1)),
  colunaDeNumero('Lanç.', ({ lancamentos }) => lancamentos),
  colunaDeNumero('Ticket médio', ({ ticketMedioCentavos }) => formatarCentavos(ticketMedioCentavos)),
  colunaDeNumero('Antes', item => <span title={item.mudanca}>{classeDeAntes(item)}</span>),
]

function Curva({ c }: { c: CurvaAbc }) {
  // Typed by `nome` alone, so one column serves both the current items and those that left, which
  // are different types.
  const nome = colunaDeTexto<{ nome: string }>(NOME_DO_LADO[c.lado], item => item.nome)
  // The previous period comes from the result itself, which keeps the legend in step with the
  // dates used for the comparison.
  const { deDia, ateDia } = c.periodoAnterior
  return (
    <>
      <Indicadores itens={[{ rotulo: 'Total', valor: formatarCentavos(c.totalCentavos) }, ...destaquesDaCurva(c)]} />
      <DataTable
        columns={[nome, ...NUMEROS_DO_ITEM]}
        data={c.itens}
        getRowId={({ chave }) => chave}
        emptyMessage="Nenhum lançamento com este recorte."
      />
      <p className="text-xs text-slate-600">
        "Antes" é a classe de {diaBr(deDia)} a {diaBr(ateDia)}: ▲ subiu, ▼ caiu.
      </p>
      {c.sairam.length > 0 && (
        <Bloco titulo={tituloDosQueSairam(c)}>
          <DataTable<CurvaAbc['sairam'][number]>
            columns={[
              nome,
              colunaDeNumero('Valor antes', ({ valorCentavos }) => formatarCentavos(valorCentavos)),
              colunaDeNumero('Classe antes', ({ classe }) => classe),
            ]}
            data={c.sairam}
            getRowId={({ chave }) => chave}
          />
        </Bloco>
      )}
      <Avisos avisos={c.avisos} />
    </>
  )
}

export function AbaDaCurvaAbc(aba: PropsDaAba) {
  const { dados, filtros, mudar } = aba
  const { faturas, despesas, dosEventos, contratos, postos, categorias, nomes, marca } = dados
  // The memo depends on the identity of `filtros` and of each list: a caller that rebuilds one on
  // every render makes the whole curve be recomputed every time.
  const c = useMemo(() => {
    // `concat` builds new arrays, leaving the lists in `dados` untouched for the other tabs. The
    // merged pair feeds both the curve and the double-count check, so the check looks at exactly
    // what was added up.
    const todos = {
      faturas: faturas.concat(dosEventos.faturas),
      despesas: despesas.concat(dosEventos.despesas),
    }
    const curva = curvaAbc({ lado: filtros.lado, filtros, ...todos, contratos, postos, categorias }, nomes)
    // A missing event notice becomes an empty array that `flat` removes. Notices about the source
    // data come before those of the curve.
    const avisos = [dosEventos.aviso ?? [], contadosDuasVezes(todos, filtros.empresaId), curva.avisos].flat()
    // The merged notices replace the curve's own, so whoever receives `c` gets the full list.
    return { ...curva, avisos }
  }, [filtros, faturas, despesas, dosEventos, contratos, postos, categorias, nomes])
  const deGastos = filtros.lado === 'fornecedores'
  // Months are yyyy-mm text, so comparing strings follows the calendar; equal months are a valid
  // one-month period. When reversed, the curve is not drawn and the buttons are disabled.
  const temPeriodo = filtros.de <= filtros.ate
  const listas = [listaDoFiltro(aba, 'postoId'), listaDoFiltro(aba, 'centroCustoId')]
  // Category and payroll concern expenses only. On the client side the list is not added and
  // `folha` is false, so neither control is offered.
  if (deGastos) listas.push(listaDoFiltro(aba, 'categoriaId'))
  const folha = deGastos && (filtros.incluirFolha ? 'Com a folha' : 'Sem a folha')
  // The regime is read from the computed curve, so the caption describes the figures it goes with.
  const recorte = recorteEmPalavras(aba, listas, `Regime de ${REGIMES[c.regime]}`, folha)
  // The limit fields show what was typed in `filtros`, whereas the curve raises a B limit that is
  // below A: typing 10 with A at 80 classifies with 80.
  return (
    <>
      <FiltrosDaAba {...aba}>
        <EscolhaDoLado {...aba} />
        <Escolha
          nome="Regime"
          valor={c.regime}
          opcoes={Object.entries(REGIMES)}
          aoMudar={regime => mudar({ regime })}
        />
        {listas.map(lista => (
          <ListaDoFiltro key={lista.rotulo} {...lista} />
        ))}
        <CampoDeFiltro nome="Classe A até">
          <CampoPercentual value={filtros.limiteA} aoMudar={limiteA => mudar({ limiteA })} />
        </CampoDeFiltro>
        <CampoDeFiltro nome="Classe B até">
          <CampoPercentual value={filtros.limiteB} aoMudar={limiteB => mudar({ limiteB })} />
        </CampoDeFiltro>
        {deGastos && <IncluirAFolha {...aba} />}
      </FiltrosDaAba>
      <BarraDoPapel
        relatorio="relatorio-curva-abc"
        recorte={recorte}
        montarHtml={() => papelDaCurvaAbc({ c, filtros: recorte, marca })}
        csv={() => planilhaDaCurva(c)}
        desabilitado={dados.carregando || !!dados.erro || !temPeriodo}
      />
      <AguardarLeitura leitura={dados} oQue="os lançamentos">
        {!deGastos && <AvisoDeParteDosClientes />}
        {temPeriodo && <Curva c={c} />}
      </AguardarLeitura>
    </>
  )
}
