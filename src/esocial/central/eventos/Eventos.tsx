/*
 * Lists a company's events with filters, search, a CSV download and a section for those accepted
 * with a warning. The data starts in useEventos, which merges a query with the central's open
 * events; that full list feeds the filter options, the total and the warnings, while
 * filtrarEventos narrows it for the table and the spreadsheet. Filters and search are kept through
 * two separate useFiltrosDaTela calls, so clearing the filters passes through the first one alone.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoEsocial } from '../../tipos'
import { rotuloDoEvento } from '../../vocabulario'
import { ListaDeMensagens } from '../fila/GrupoDeMensagens'
import { textoDaSituacao } from '../frases'
import { agruparAvisos, maisNovoPrimeiro } from '../mensagens'
import type { Central, PropsDaAba } from '../useCentral'
import { BaixarPlanilha } from './BaixarPlanilha'
import { filtrarEventos, RESPOSTAS } from './filtrarEventos'
import { csvDeEventos } from './planilhas'
import { TabelaDeEventos } from './TabelaDeEventos'

/** Os criados no período, mais os em aberto de qualquer data; sem período, os da competência escolhida. */
function useEventos({ empresa, competencia, abertos }: Central, periodo: Periodo | null) {
  // Null has two causes here, no period at all or an invalid one, so the query below also looks at
  // periodo to tell them apart.
  const limites = periodo && periodoValido(periodo) ? limitesDoPeriodo(periodo) : null
  // The hook has to run on every render, so an invalid period swaps in semColecao instead of
  // skipping the call. Without a period the range conditions give way to the competência.
  const { data, carregando, erro } = useCollection<EventoEsocial>(
    periodo && !limites ? semColecao : COLECOES_DO_ESOCIAL.eventos,
    onde('empresaId', '==', empresa.id),
    ...(limites
      ? [onde('criadoEm', '>=', limites.de), onde('criadoEm', '<=', limites.ate)]
      : [onde('competencia', '==', competencia)]),
  )
  const eventos = useMemo(() => {
    // Keyed by id because an open event created inside the period comes from both sources. The
    // query's copy is spread last and so replaces the one from abertos.
    const porId = new Map([...(periodo ? abertos : []), ...data].map(evento => [evento.id, evento]))
    // The filter yields a new array, so the in-place sort leaves the sources untouched.
    return [...porId.values()].filter(({ situacao }) => situacao !== 'cancelado').sort(maisNovoPrimeiro)
  }, [data, abertos, periodo])
  return { eventos, carregando, erro }
}

/**
 * An empty string means that the field restricts nothing.
 */
const SEM_FILTRO = { codigo: '', situacao: '', resposta: '', ambiente: '' }

export function Eventos({ central, periodo }: PropsDaAba & { periodo: Periodo | null }) {
  const { eventos, carregando, erro } = useEventos(central, periodo)
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' })
  const filtrados = useMemo(() => filtrarEventos(eventos, filtro, busca), [eventos, filtro, busca])
  // Grouped from the unfiltered events, so narrowing the table does not hide warnings.
  const avisos = useMemo(() => agruparAvisos(eventos), [eventos])

  // Offers just the values present in the loaded events. The Map keeps one event per value to take
  // the name from: codes S-2200, S-2200 and S-2299 give two options.
  const opcoesDe = (campo: 'codigo' | 'situacao' | 'ambiente', nome: (evento: EventoEsocial) => string) =>
    [...new Map(eventos.map(evento => [evento[campo] ?? '', evento]))].map(([id, e]) => ({ id, nome: nome(e) }))
  // The control hands over its own key alone, so it relies on filtrar keeping the other fields.
  const porCampo = (campo: keyof typeof SEM_FILTRO, rotulo: string, opcoes: readonly OpcaoDeFiltro[]) => ({
    rotulo,
    opcoes,
    valor: filtro[campo],
    aoMudar: (valor: string) => filtrar({ [campo]: valor }),
  })
  const codigos = opcoesDe('codigo', e => rotuloDoEvento(e.codigo))
  const ambientes = opcoesDe('ambiente', e => nomeDoAmbiente(e.ambiente))

  if (erro) return <ErroComTentar mensagem="Não foi possível ler os eventos." />
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => buscar({ busca: texto })}
            placeholder="Nome, CPF, recibo ou protocolo"
          />
        }
        filtros={[
          porCampo('codigo', 'Evento', codigos),
          porCampo('situacao', 'Situação', opcoesDe('situacao', textoDaSituacao)),
          porCampo('resposta', 'Resposta', RESPOSTAS),
          porCampo('ambiente', 'Ambiente', ambientes),
        ]}
        mostrando={filtrados.length}
        total={eventos.length}
        nomeDoItem={['evento', 'eventos']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
      >
        <BaixarPlanilha
          nome="eventos"
          vazia={!filtrados.length}
          csv={() => csvDeEventos(filtrados, central.nomeDaEmpresa)}
        />
      </FiltrosDaLista>
      {carregando ? (
        <Esqueleto linhas={6} altura="h-10" />
      ) : (
        <TabelaDeEventos eventos={filtrados} comAmbiente={!filtro.ambiente} aoAbrir={central.abrirEvento} />
      )}
      {avisos.eventos > 0 && (
        <SecaoDaPagina>
          <CartaoTitulo>Aceitos com aviso ({avisos.eventos})</CartaoTitulo>
          <ListaDeMensagens grupos={avisos.grupos} aoAbrir={central.abrirEvento} />
        </SecaoDaPagina>
      )}
    </>
  )
}
