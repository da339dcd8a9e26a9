/*
 * The fleet manager's checking screen: what each vehicle is doing now, the uses and monthly
 * inspections of a period, and the inspections waiting for this person's confirmation.
 * useConferencia supplies the data for the chosen period, and the rest is derived on each render
 * by filtering it. Filter, open vehicle and open inspection are kept outside plain component
 * state, in the screen's filters and the URL parameters. The printed list and the CSV take the
 * same filtered uses that the screen shows.
 */
import { Printer } from 'lucide-react'
import { agoraEmISO, hoje, limitesDoPeriodo } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { ListaDoFiltro } from '@/data/ui/listas/filtros'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useMarcaDaFrota } from '../desenho/ilustracao/useMarcaDaFrota'
import { cuidaDaFrota } from '../direitos'
import type { Veiculo, Vistoria } from '../tipos'
import { useSaidaDoPapel } from '../useSaidaDoPapel'
import { fichaDeVistoriaEmBranco } from '../usos/papeisDoCarro'
import { linhasDaPlanilhaDeUsos, papelDeUsosDosVeiculos } from '../usos/papelDosUsos'
import type { ResumoDoUso } from '../usos/resumo'
import { useRelatorioDoUso } from '../usos/useRelatorioDoUso'
import { VistoriaAberta } from './DetalheDaVistoria'
import { HistoricoDoCarro } from './HistoricoDoCarro'
import { ListaDeMensais } from './ListaDeMensais'
import { ListaDeUsos } from './ListaDeUsos'
import { QuadroDaFrota } from './QuadroDaFrota'
import {
  confirmacaoDe,
  FILTROS_DOS_USOS,
  type FiltroDosUsos,
  finalidadeNaRua,
  podeDecidir,
  quadroDaFrota,
} from './quadro'
import { ResponsaveisDaFrota } from './ResponsaveisDaFrota'
import { useConferencia } from './useConferencia'

/**
 * The ids are strings because the chosen view is one; Number(dias) turns it back into a count of
 * days below.
 */
const PERIODOS = [7, 30, 60].map(dias => ({ id: `${dias}`, nome: `${dias} dias` }))

/** O que ainda está por resolver aparece sempre, por mais velho que seja. */
const AINDA_ABERTOS = new Set(['em-uso', 'aguardando-baixa'])

export function Conferencia({ ator }: { ator: Ator }) {
  const pintura = useMarcaDaFrota()
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const [dias, setDias] = useVistaDaTela('dias', PERIODOS)
  // An empty filtro means no filter and an empty veiculo means no vehicle open, so clearing either
  // one is done by writing an empty string.
  const [{ filtro, veiculo: carroAberto }, filtrar] = useFiltrosDaTela({ filtro: '', veiculo: '' })
  const periodo = periodoDosUltimosDias(Number(dias))
  const { frota, vistorias, resumos, leTodas, carregando, erro } = useConferencia(periodo, ator)
  // leTodas tells whether this person reads all the records; its negation goes to both the
  // single-use report and the printed list, so the two state the same limit on fuel entries.
  const imprimirUso = useRelatorioDoUso(!leTodas)
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  const notificar = useToast()
  // Two separate print outputs, one per kind of paper, each with its own name for messages.
  const daLista = useSaidaDoPapel('o relatório de usos')
  const daFicha = useSaidaDoPapel('a ficha em branco')

  // All hooks are called above this point; one added below the early returns would break React's
  // fixed hook order.
  if (erro) return <ErroComTentar mensagem={erro} />
  if (carregando) return <Esqueleto linhas={8} altura="h-12" />

  // Vehicles by id, for the lookups below. A get may give undefined when an inspection's vehicle
  // is not in the list, and the helpers receive it as such.
  const carros = new Map(frota.veiculos.map(veiculo => [veiculo.id, veiculo]))
  const esperaPorMim = (vistoria: Vistoria) => podeDecidir(ator, vistoria, carros.get(vistoria.veiculoId), frota.config)
  // Counted over all the loaded inspections and not just the period, so the notice agrees with the
  // 'comigo' filter, which also ignores the period.
  const esperando = vistorias.filter(esperaPorMim).length
  const { de } = limitesDoPeriodo(periodo)
  // Strictly by date, unlike doFiltro: an open use last touched before the period is kept in the
  // main list but does not show in the vehicle's history.
  const noPeriodo = resumos.filter(({ uso }) => uso.ultimoEm >= de)
  // filter returns a new array, so this sort, newest first, does not reorder the shared vistorias.
  const mensais = vistorias.filter(({ tipo }) => tipo === 'Mensal').sort((a, b) => (a.em < b.em ? 1 : -1))
  const mensaisDoPeriodo = mensais.filter(({ em }) => em >= de)

  // The cast checks nothing: a value without an entry gives undefined, and then the uses are not
  // narrowed by serve.
  const escolhido = FILTROS_DOS_USOS[filtro as FiltroDosUsos]
  // A use must pass the date test and the chosen filter. With 7 days selected, one still 'em-uso'
  // from 40 days ago passes the first test through AINDA_ABERTOS, while a finished one of that age
  // passes only under 'comigo'.
  const doFiltro = resumos.filter(
    resumo =>
      (filtro === 'comigo' || AINDA_ABERTOS.has(resumo.uso.estado) || resumo.uso.ultimoEm >= de) &&
      (!escolhido || escolhido.serve(resumo, esperaPorMim)),
  )
  // Three cases: 'comigo' takes the monthly inspections awaiting this person from any date,
  // another filter shows none because those filters are about uses, and no filter shows the
  // period's.
  const mensaisDoFiltro = filtro === 'comigo' ? mensais.filter(esperaPorMim) : filtro ? [] : mensaisDoPeriodo

  // Pending returns by vehicle, used by the board. With two for one vehicle, the later one in
  // vistorias replaces the earlier.
  const devolvidos = new Map(
    vistorias
      .filter(({ tipo, status }) => tipo === 'Devolução' && status === 'Pendente')
      .map(vistoria => [vistoria.veiculoId, vistoria]),
  )
  const porId = new Map(vistorias.map(vistoria => [vistoria.id, vistoria]))
  // An inspection may be either end of a use, so both ids are tried; a monthly one matches neither
  // and gives null. It searches all resumos, so an inspection opened from outside the current
  // filter still finds its use.
  const usoDe = (id: string): ResumoDoUso | null =>
    resumos.find(({ uso }) => uso.retirada?.id === id || uso.devolucao?.id === id) ?? null

  // The paper is built inside the callback handed to imprimir, with the rows of the current filter
  // and the time of issue read at that point.
  const imprimirLista = () =>
    daLista.imprimir(() =>
      papelDeUsosDosVeiculos({
        resumos: doFiltro,
        filtros: escolhido?.rotulo ?? '',
        marca,
        periodo: `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`,
        soOsSeusAbastecimentos: !leTodas,
        emitidoEm: agoraEmISO(),
      }),
    )
  // A falsy result from exportarCsv is reported as nothing to export under this filter.
  function exportar() {
    if (!exportarCsv(linhasDaPlanilhaDeUsos(doFiltro), `usos-${periodo.de}-a-${periodo.ate}`))
      notificar('Nada para exportar neste filtro.', 'error')
  }
  // Shared by the vehicle's history and the list of uses, so confirming, opening and printing
  // behave alike in both places.
  const gestos = {
    conferencia: (vistoria: Vistoria) => confirmacaoDe(vistoria, ator, frota, carros.get(vistoria.veiculoId)),
    aoVerVistoria: ({ id }: Vistoria) => trocarParametros(comParametros({ vistoria: id })),
    aoImprimir: imprimirUso,
  }
  // The open inspection lives in the URL, so an address that carries its id opens it directly.
  // Closing writes an empty value, which is falsy and removes the window.
  const vistoriaAberta = parametros.get('vistoria')

  return (
    <>
      <AntesDaLista titulo="Situação da frota agora">
        {esperando > 0 && filtro !== 'comigo' && (
          <Aviso
            gravidade="info"
            acoes={
              <Botao variante="secundario" onClick={() => filtrar({ filtro: 'comigo' })}>
                Ver quais
              </Botao>
            }
          >
            {esperando === 1 ? '1 vistoria espera' : `${esperando} vistorias esperam`} a sua confirmação.
          </Aviso>
        )}
        <ResponsaveisDaFrota config={frota.config} frota={frota.veiculos} ehAdmin={temPapel(ator, 'Admin')} />
        <QuadroDaFrota
          marca={pintura}
          quadro={quadroDaFrota(frota.veiculos, devolvidos)}
          euUid={ator.uid}
          hoje={hoje()}
          config={frota.config}
          finalidadeDe={(veiculo: Veiculo) => finalidadeNaRua(veiculo, porId)}
          aoDarBaixa={gestos.aoVerVistoria}
          comFicha={cuidaDaFrota(ator)}
          aberto={carroAberto}
          aoAbrir={veiculo => filtrar({ veiculo })}
        />
      </AntesDaLista>
      {carroAberto && (
        <HistoricoDoCarro
          veiculo={carros.get(carroAberto)}
          resumos={noPeriodo.filter(({ uso }) => uso.veiculoId === carroAberto)}
          mensais={mensaisDoPeriodo.filter(({ veiculoId }) => veiculoId === carroAberto)}
          aoFechar={() => filtrar({ veiculo: '' })}
          {...gestos}
        />
      )}

      <section className="flex flex-col gap-3">
        <div className="flex flex-wrap items-end gap-3">
          <Segmentos rotulo="Período" valor={dias} opcoes={PERIODOS} aoMudar={setDias} />
          {(vistorias.length > 0 || filtro) && (
            <ListaDoFiltro
              rotulo="Quais usos"
              valor={filtro}
              aoMudar={valor => filtrar({ filtro: valor })}
              opcoes={FILTROS_DOS_USOS}
              ordenar={false}
            />
          )}
        </div>
        <div className="flex items-center justify-between gap-3">
          <h3 className="text-sm font-semibold text-slate-900">Usos do período ({doFiltro.length})</h3>
          <MenuDeAcoes
            rotulo="Exportar"
            icone={<Printer aria-hidden size={16} />}
            itens={[
              { id: 'lista', rotulo: 'Imprimir estes usos', aoClicar: imprimirLista },
              { id: 'csv', rotulo: 'Exportar CSV', separado: true, aoClicar: exportar },
              {
                id: 'ficha',
                rotulo: 'Ficha de vistoria em branco',
                descricao: 'Para preencher à mão, sem telefone.',
                // The blank form needs no fleet data, only the brand and the time of issue, so it
                // does not depend on the filter or the period.
                aoClicar: () => daFicha.imprimir(() => fichaDeVistoriaEmBranco({ marca, emitidoEm: agoraEmISO() })),
              },
            ]}
          />
        </div>
        {doFiltro.length ? (
          <ListaDeUsos resumos={doFiltro} {...gestos} />
        ) : (
          <MensagemVazia message={`Nenhum uso neste período${filtro ? ' com este filtro' : ''}.`} />
        )}
        <ListaDeMensais mensais={mensaisDoFiltro} conferencia={gestos.conferencia} aoAbrir={gestos.aoVerVistoria} />
      </section>
      {vistoriaAberta && (
        <VistoriaAberta
          key={vistoriaAberta}
          id={vistoriaAberta}
          ator={ator}
          frota={frota}
          usoDe={usoDe}
          aoFechar={() => trocarParametros(comParametros({ vistoria: '' }))}
        />
      )}
    </>
  )
}
