/*
 * Shows the people with their protective equipment, or the record of one of them when a person is
 * open. The list crosses people, staff data, possessions and places into one row per person, and
 * the search, the filters and the indicators all work on those rows. Opening a row passes its id
 * to the open-record hook, and the tab then looks that id up among the people it has read.
 */
import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { fichasDeEpiPorPessoa, posseComPostos } from '../dados/quemTemOQue'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import { useDestinosDoAlmoxarifado } from '../movimentar/useDestinosDoAlmoxarifado'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { COLUNAS_DO_EPI } from './colunasDoEpi'
import { PessoaNoEpi } from './PessoaNoEpi'
import { aAcompanhar, NA_VISTA, pessoasDoEpi, type VistaDoEpi } from './pessoasDoEpi'

const NESTA_ABA = { aba: 'epi' }
/**
 * Both the starting state of the filters and what clearing them goes back to.
 */
const SEM_FILTRO = { busca: '', posto: '', vista: '', uniformes: false }

export function AbaEpi({ cadastro }: PropsDaAbaDoAlmox) {
  const { aberto, abrir, voltar } = useRegistroAberto('pessoa', NESTA_ABA)
  const { pessoaPorId, carregando, erroDasPessoas } = useDestinosDoAlmoxarifado()
  if (!aberto) return <ListaDePessoas cadastro={cadastro} aoAbrir={abrir} />
  // The person is looked up before loading and error are considered, so a record already found
  // stays on screen during a new reading. The notice that the person is not on the staff comes
  // last, because before the reading ends well a missing id proves nothing.
  const pessoa = pessoaPorId.get(aberto)
  // The key remounts the record when another person is opened; otherwise the uniforms checkbox and
  // the open document of the previous one would remain.
  if (pessoa) return <PessoaNoEpi key={aberto} pessoa={pessoa} cadastro={cadastro} aoVoltar={voltar} />
  if (carregando) return <Esqueleto linhas={8} altura="h-12" />
  if (erroDasPessoas) return <ErroComTentar mensagem={`Não consegui ler as pessoas: ${erroDasPessoas}`} />
  return <Aviso papel="alert">Esta pessoa não está no quadro, ou não é de quem você atende.</Aviso>
}

interface PropsDaLista extends Pick<PropsDaAbaDoAlmox, 'cadastro'> {
  aoAbrir: (pessoaId: string) => void
}

function ListaDePessoas({ cadastro, aoAbrir }: PropsDaLista) {
  const dia = useHoje()
  const { itensPorId } = cadastro
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const { pessoas, carregando: lendoPessoas, erroDasPessoas } = useDestinosDoAlmoxarifado()
  const quadro = useQuadroDaEquipe()
  const lugares = useLugaresDoAlmox()
  const posses = useCollection('almox_posses')
  // The people come from a hook with its own names for loading and error, so they are put in the
  // shape of a reading to be joined with the other two.
  const { erro, carregando } = estadoDasLeituras(posses, lugares, { carregando: lendoPessoas, erro: erroDasPessoas })

  // The uniforms checkbox enters here, in the building of the records, and not in the filter
  // below: ticking it can change what each person's row says, such as an overdue exchange, and so
  // the indicators too.
  const comQuemSaiu = useMemo(
    () =>
      pessoasDoEpi({
        pessoas,
        quadro: mapaPorId(quadro.data),
        fichas: fichasDeEpiPorPessoa(posses.data, dia, filtro.uniformes),
        posse: posseComPostos(posses.data, dia, { itensPorId, lugares }),
        itensPorId,
        hoje: dia,
      }),
    [pessoas, quadro.data, posses.data, dia, filtro.uniformes, itensPorId, lugares],
  )
  // The narrower list, of those to be followed up. The indicators and the total are counted on it.
  const todas = aAcompanhar(comQuemSaiu)
  // With no view chosen, '' finds no entry and naVista is undefined, which the filter below takes
  // as letting everyone through. The cast hides that case from the type, so the !naVista test has
  // to stay.
  const naVista = NA_VISTA[filtro.vista as Exclude<VistaDoEpi, ''>]
  // A typed search goes through comQuemSaiu, wider than todas, so that someone no longer followed
  // up can still be found by name or matrícula. Spaces alone do not count as a search. Post and
  // view still apply in both cases, and without a search the order received is kept.
  const visiveis = buscarEOrdenar(
    (filtro.busca.trim() ? comQuemSaiu : todas).filter(
      pessoa => (!filtro.posto || pessoa.postoId === filtro.posto) && (!naVista || naVista(pessoa)),
    ),
    filtro.busca,
    ({ nome }) => nome,
    { extraDe: ({ matricula }) => matricula, manterOrdemSemBusca: true },
  )
  const indicador = (vista: Exclude<VistaDoEpi, ''>, rotulo: string, tom: 'atencao' | 'grave') => {
    // Counted before post and search are applied, so the number does not move as the list is
    // filtered.
    const valor = todas.filter(NA_VISTA[vista]).length
    return {
      rotulo,
      valor,
      tom: valor ? tom : ('neutro' as const),
      ativo: filtro.vista === vista,
      // A second click on the active indicator turns its view off.
      aoClicar: () => filtrar({ vista: filtro.vista === vista ? '' : vista }),
    }
  }

  if (erro) return <ErroComTentar mensagem={`Não consegui ler as fichas de EPI: ${erro}`} />
  if (carregando) return <Esqueleto linhas={8} altura="h-12" />
  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            indicador('trocas', 'Trocas vencidas', 'atencao'),
            indicador('atrasos', 'Devolução atrasada', 'grave'),
            indicador('ca', 'Com CA vencido', 'grave'),
            indicador('sem-ficha', 'Sem ficha', 'atencao'),
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={filtro.busca} aoMudar={busca => filtrar({ busca })} placeholder="Nome ou matrícula…" />
        }
        filtros={[
          { rotulo: 'Posto', valor: filtro.posto, opcoes: lugares.postos, aoMudar: posto => filtrar({ posto }) },
        ]}
        extraAtivo={!!filtro.vista}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        mostrando={visiveis.length}
        total={todas.length}
        nomeDoItem={['pessoa', 'pessoas']}
      >
        <LinhaDeMarcar checked={filtro.uniformes} aoMudar={uniformes => filtrar({ uniformes })}>
          Com os uniformes
        </LinhaDeMarcar>
      </FiltrosDaLista>
      <DataTable
        noEndereco
        columns={COLUNAS_DO_EPI}
        data={visiveis}
        getRowId={({ id }) => id}
        aoAbrir={({ id }) => aoAbrir(id)}
        emptyMessage={todas.length ? 'Ninguém com estes filtros.' : 'Ninguém no quadro ainda.'}
      />
    </>
  )
}
