/*
 * Draws the stockroom dashboard: headline figures, queues that need someone, and charts. Readings
 * become report lines and holdings through a chain of memos, and the results are handed to small
 * calculation functions and chart components. Two time spans live side by side: the year's
 * documents feed consumption and the queues, while the chosen period feeds the movement charts.
 * The screen filters cut the period's lines on each render, but they do not touch the headline
 * figures. All hooks run before the early returns for errors and loading.
 */
import { useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { ficaComAlguem } from '@/cadastro/saida/bensEmPosse'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavosCurto } from '@/data/texto/dinheiro'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Legenda, SemDados } from '@/data/ui/graficos/moldura'
import { corDaSerie } from '@/data/ui/graficos/paleta'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { useDocumentosNaJanela, useJanelaDeDocumentos } from '../../dados/leiturasDoAlmox'
import { consumoPorItem, linhasDoRelatorio, passaNoFiltro } from '../../dados/linhasDoRelatorio'
import { podeVerValoresDoAlmox } from '../../dados/podeVerValoresDoAlmox'
import { fichasDeEpiPorPessoa, posseComPostos } from '../../dados/quemTemOQue'
import { useLugaresDoAlmox } from '../../dados/useLugaresDoAlmox'
import { aAcompanhar, NA_VISTA, pessoasDoEpi } from '../../epi/pessoasDoEpi'
import { dinheiroDoAlmox, percentualDoAlmox } from '../../itens/textosDoItem'
import { useDestinosDoAlmoxarifado } from '../../movimentar/useDestinosDoAlmoxarifado'
import type { PropsDaAbaDoAlmox } from '../../pagina/abas'
import { formatarQuantidade } from '../../saldos/quantidades'
import { categoriasDoAlmox } from '../../saldos/vocabulario'
import { BarraDePartes, BarrasEmpilhadas } from './BarrasEmPartes'
import {
  chegaramDepois,
  estoquePorCategoria,
  faixasAbc,
  type Medida,
  maioresDestinos,
  ondeEstaOMaterial,
  saidasPorCategoria,
  serieDeMovimentos,
} from './contasDoPainel'
import { FilasDoPainel } from './FilasDoPainel'
import { GraficoDeBarrasAgrupadas } from './GraficoDeBarrasAgrupadas'

const MEDIDAS: Readonly<Record<Medida, string>> = { quantidade: 'Quantidade', valor: 'Valor' }

/**
 * Serves both as the starting filters and as what the clear button applies. It leaves medida out,
 * so clearing the filters does not name the unit of measure.
 */
const SEM_FILTRO = { localId: '', categoria: '', clienteId: '', postoId: '' }
/**
 * Colour follows position, so the order of the names matters: BarrasEmpilhadas pairs the first
 * name with the first part of each row. Reordering LUGARES alone would label the wrong amounts.
 */
const comCores = (...nomes: string[]) => nomes.map((nome, i) => ({ nome, cor: corDaSerie(i) }))
const MOVIMENTOS = comCores('Entradas', 'Saídas')
const LUGARES = comCores('No estoque', 'Com pessoas', 'Em postos')
/**
 * Looked up by class and shared by the bar and its legend, which keeps the two in the same
 * colours.
 */
const CORES_DO_ABC = { A: corDaSerie(0), B: corDaSerie(3), C: corDaSerie(1) }

/** O que entrou e saiu, onde está o material, e o que espera alguém. */
export function AbaPainel({ cadastro, irPara }: PropsDaAbaDoAlmox) {
  const { ator } = useAuth()
  const veValores = podeVerValoresDoAlmox(ator)
  const dia = useHoje()
  // Date.now is passed uncalled, so React runs it once on mount. The instant then stays fixed
  // across renders instead of changing with each one.
  const [agoraMs] = useState(Date.now)
  const [periodo, setPeriodo] = usePeriodoRapido()
  // Pulling medida out leaves filtro with only the four fields that narrow the data, which is the
  // object passed on to passaNoFiltro and ondeEstaOMaterial.
  const [{ medida: pedida, ...filtro }, filtrar] = useFiltrosDaTela({ ...SEM_FILTRO, medida: 'quantidade' })
  // A stored choice of 'valor' is not enough: without permission to see values the measure falls
  // back to 'quantidade'. Anything other than 'valor' does so too.
  const medida: Medida = veValores && pedida === 'valor' ? 'valor' : 'quantidade'
  const lugares = useLugaresDoAlmox()
  const ano = useJanelaDeDocumentos()
  const doPeriodo = useDocumentosNaJanela(periodo, ano)
  const posses = useCollection('almox_posses')
  const { itens, itensPorId, saldos, locais, valorDoEstoque } = cadastro

  // Memoised because it is a dependency of the memos below; a new object on each render would make
  // all of them recalculate.
  const para = useMemo(() => ({ itensPorId, saldos, lugares }), [itensPorId, saldos, lugares])
  // Based on the year's documents, so changing the period on screen does not alter the consumption
  // the queues work with.
  const consumo = useMemo(() => consumoPorItem(linhasDoRelatorio(ano.data, para), dia), [ano.data, para, dia])
  const todas = useMemo(() => linhasDoRelatorio(doPeriodo.data, para), [doPeriodo.data, para])
  const posse = useMemo(() => posseComPostos(posses.data, dia, para), [posses.data, dia, para])
  const fichas = useMemo(() => fichasDeEpiPorPessoa(posses.data, dia, false), [posses.data, dia])
  const quadro = useQuadroDaEquipe()
  // A failure to read the people does not take the dashboard down: erroDasPessoas is left out of
  // the general error below and only turns the exchange queue's data into null.
  const { pessoas, carregando: lendoPessoas, erroDasPessoas } = useDestinosDoAlmoxarifado()
  // Joins people, team, EPI records and holdings into one list per person, then keeps those to
  // follow up who also pass the trocas view.
  const comTroca = useMemo(() => {
    const doEpi = pessoasDoEpi({ pessoas, quadro: mapaPorId(quadro.data), fichas, posse, itensPorId, hoje: dia })
    return aAcompanhar(doEpi).filter(NA_VISTA.trocas)
  }, [pessoas, quadro.data, fichas, posse, itensPorId, dia])
  // Not memoised: filtro comes from a rest pattern and is a new object on each render, so a memo
  // keyed on it would never be reused.
  const linhas = todas.filter(linha => passaNoFiltro(linha, filtro))
  // Being late is not enough; the holding must also pass ficaComAlguem. The screen filters are not
  // applied here, so the list spans all locations and clients.
  const atrasados = posse.filter(uma => uma.atrasado && ficaComAlguem(uma))

  const formatar = medida === 'valor' ? formatarCentavosCurto : formatarQuantidade
  // The classes are worked out from the filtered lines and take no measure, so the quantity or
  // value switch leaves the "Onde está o gasto" card as it is.
  const { faixas, total } = faixasAbc(linhas)
  // Of the filters, only the location reaches this chart. Its unit follows the permission and not
  // the switch, and the formatter in the card below tests the same flag; change both together or
  // amounts will be shown in the wrong unit.
  const porCategoria = estoquePorCategoria(itens, saldos, filtro.localId, veValores)
  const naRua = posse.filter(ficaComAlguem)
  // The Set counts distinct destinations: one person holding three items counts once. While the
  // holdings load it gives '…', so that a passing 0 is not taken for a real count.
  const comMaterial = (tipo: 'pessoa' | 'posto') =>
    posses.carregando
      ? '…'
      : new Set(naRua.filter(({ destinoTipo }) => destinoTipo === tipo).map(({ destinoId }) => destinoId)).size
  // The returns start only here because hooks must run in the same order on every render; a new
  // hook has to go above this point.
  const { erro } = estadoDasLeituras(ano, doPeriodo, posses, lugares)
  if (erro) return <ErroComTentar mensagem={`Não consegui montar o painel: ${erro}`} />
  // Only the register and the places hold back the whole screen. Documents and holdings may still
  // be loading, and their cards show their own placeholders.
  if (cadastro.carregando || lugares.carregando) return <Esqueleto linhas={8} altura="h-12" />

  // With a client chosen, the post filter offers only that client's posts; with none, it offers
  // them all.
  const postos = lugares.postos.filter(({ clienteId }) => !filtro.clienteId || clienteId === filtro.clienteId)
  // Shared by the three rankings of outgoing material. It closes over the period's loading state
  // and the current formatter, so the values passed in must already be in the chosen measure.
  const barras = (titulo: string, dados: readonly { rotulo: string; valor: number; apoio?: string }[]) => (
    <Cartao>
      <CartaoTitulo>{titulo}</CartaoTitulo>
      {doPeriodo.carregando ? (
        <Esqueleto linhas={4} />
      ) : dados.length ? (
        <BarrasHorizontais linhas={dados} estilo={{}} formatar={formatar} />
      ) : (
        <SemDados>Nenhuma saída no período.</SemDados>
      )}
    </Cartao>
  )
  return (
    <>
      <Indicadores
        itens={[
          ...(veValores ? [{ rotulo: 'Valor em estoque', valor: dinheiroDoAlmox(valorDoEstoque) }] : []),
          { rotulo: 'Itens em uso', valor: itens.filter(({ ativo }) => ativo !== false).length },
          { rotulo: 'Pessoas com material', valor: comMaterial('pessoa') },
          { rotulo: 'Postos com material', valor: comMaterial('posto') },
        ]}
      />
      <FilasDoPainel
        cadastro={cadastro}
        irPara={irPara}
        hoje={dia}
        agoraMs={agoraMs}
        localId={filtro.localId}
        consumo={consumo}
        atrasados={atrasados}
        comTroca={erroDasPessoas ? null : comTroca}
        chegaram={chegaramDepois(ano.data, dia)}
        lendoDocumentos={ano.carregando}
        lendoPosses={posses.carregando || lendoPessoas}
      />
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        filtros={[
          {
            rotulo: 'Almoxarifado',
            valor: filtro.localId,
            opcoes: locais,
            aoMudar: localId => filtrar({ localId }),
          },
          {
            rotulo: 'Categoria',
            todos: 'Todas',
            valor: filtro.categoria,
            opcoes: categoriasDoAlmox,
            ordenar: false,
            aoMudar: categoria => filtrar({ categoria }),
          },
          {
            rotulo: 'Cliente',
            valor: filtro.clienteId,
            opcoes: opcoesDistintas(
              lugares.clientes,
              ({ id }) => id,
              (_, { nome }) => nome,
            ),
            // Changing the client also clears the post. Otherwise a post of the previous client
            // could stay selected while missing from the narrowed options, and the two filters
            // together would match nothing.
            aoMudar: clienteId => filtrar({ clienteId, postoId: '' }),
          },
          { rotulo: 'Posto', valor: filtro.postoId, opcoes: postos, aoMudar: postoId => filtrar({ postoId }) },
        ]}
        aoLimpar={() => filtrar(SEM_FILTRO)}
      >
        {veValores && (
          <Segmentos rotulo="Contar em" valor={medida} opcoes={MEDIDAS} aoMudar={nova => filtrar({ medida: nova })} />
        )}
      </FiltrosDaLista>
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <Cartao className="lg:col-span-2">
          <CartaoTitulo>Entradas e saídas</CartaoTitulo>
          {doPeriodo.carregando ? (
            <Esqueleto linhas={5} />
          ) : (
            <GraficoDeBarrasAgrupadas
              grupos={serieDeMovimentos(linhas, periodo, medida).grupos}
              series={MOVIMENTOS}
              formatar={formatar}
            />
          )}
        </Cartao>
        {barras('Saídas por categoria', saidasPorCategoria(linhas, medida))}
        {barras('Postos que mais consomem', maioresDestinos(linhas, 'posto', medida))}
        {barras('Clientes que mais consomem', maioresDestinos(linhas, 'cliente', medida))}
        <Cartao>
          <CartaoTitulo>Onde está o material</CartaoTitulo>
          {posses.carregando ? (
            <Esqueleto linhas={5} />
          ) : (
            <BarrasEmpilhadas
              linhas={ondeEstaOMaterial(itens, saldos, posse, filtro)}
              series={LUGARES}
              formatar={formatarQuantidade}
            />
          )}
        </Cartao>
        <Cartao>
          <CartaoTitulo>Onde está o gasto</CartaoTitulo>
          {doPeriodo.carregando ? (
            <Esqueleto linhas={3} />
          ) : total > 0 ? (
            <div className="flex flex-col gap-3">
              <BarraDePartes
                partes={faixas.map(({ classe, valorCentavos }) => ({
                  nome: `Classe ${classe}`,
                  valor: valorCentavos,
                  cor: CORES_DO_ABC[classe],
                }))}
              />
              <Legenda
                itens={faixas.map(({ classe, itens: quantos, parte }) => ({
                  cor: CORES_DO_ABC[classe],
                  nome: (
                    <>
                      Classe {classe}: {pluralizar(quantos, 'item', 'itens')}, <b>{percentualDoAlmox(parte)}</b>
                    </>
                  ),
                }))}
              />
            </div>
          ) : (
            <SemDados>Nenhuma saída com custo no período.</SemDados>
          )}
        </Cartao>
        <Cartao>
          <CartaoTitulo>Estoque por categoria</CartaoTitulo>
          {porCategoria.length ? (
            <BarrasHorizontais
              linhas={porCategoria}
              estilo={{}}
              formatar={veValores ? formatarCentavosCurto : formatarQuantidade}
            />
          ) : (
            <SemDados>Nenhum item com saldo neste recorte.</SemDados>
          )}
        </Cartao>
      </div>
    </>
  )
}
