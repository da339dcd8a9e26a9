/*
 * The accountant's agenda for the company chosen in the area. The obligations are read once for
 * the whole company, then sorted and narrowed in the browser by the filters that `useFiltrosDaUrl`
 * hands over, which also feed the filter bar. Opening a row stores just its id, and the dialog
 * receives the matching obligation from the current data. The dialog does the marking itself and
 * reports back through `aoMarcar`.
 */
import { useState } from 'react'
import { SITUACOES_DA_OBRIGACAO, situacaoDaObrigacao } from '@/data/base/agenda'
import { hoje } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { textoCasa } from '@/data/ui/listas/busca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../entrar/area'
import { BarraDeFiltros } from '../pecas/BarraDeFiltros'
import { filtroDosMeses } from '../pecas/filtroDaCompetencia'
import { useDadosDaEmpresa } from '../pecas/leituras'
import { TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../pecas/useFiltrosDaUrl'
import { colunaDaNorma, colunasDaAgenda } from './colunasDaAgenda'
import { ObrigacaoNaAgenda } from './ObrigacaoNaAgenda'
import { AGENDA, type ObrigacaoDaEmpresa } from './obrigacoes'
import { ordenarAgenda } from './ordemDaAgenda'

const AJUDA =
  'Os prazos vêm da Base Fiscal. Abra uma obrigação para marcá-la como feita, ou dizer por que não se aplica.'
const COLUNAS = [...colunasDaAgenda, colunaDaNorma]
/**
 * The options include "vencida" and "comprovante_anexado", which are not marks an accountant can
 * write: the filter works on the situation as shown, not on the stored one.
 */
const SITUACOES = (['vencida', 'a_fazer', 'feita', 'comprovante_anexado', 'nao_se_aplica', 'substituida'] as const).map(
  valor => ({ valor, rotulo: SITUACOES_DA_OBRIGACAO[valor] }),
)

export function AgendaDoContador() {
  const { orgId, empresaId, vinculo } = useArea()
  const notify = useToast()
  const daUrl = useFiltrosDaUrl('agenda', vinculo.empresas)
  const { dados, carregando, erro } = useDadosDaEmpresa<ObrigacaoDaEmpresa>(AGENDA, orgId, empresaId)
  const [abertaId, setAbertaId] = useState('')
  const { situacao, competencia, busca = '' } = daUrl.filtros
  // Compares the computed situation, the same one the chip displays. An obligation stored as
  // "a_fazer" whose date has passed is therefore found under "vencida". A filter left unset lets
  // every row through.
  const linhas = ordenarAgenda(dados, hoje()).filter(
    uma =>
      (!situacao || situacaoDaObrigacao(uma, hoje()) === situacao) &&
      (!competencia || uma.competencia === competencia) &&
      textoCasa(busca, uma.nome),
  )
  // Searched in `dados`, not in `linhas`, so the dialog stays open when an update takes the row
  // out of the current filter. Because only the id is kept, the dialog also follows changes that
  // arrive meanwhile, such as a receipt being attached.
  const aberta = dados.find(({ id }) => id === abertaId)
  return (
    <TelaDaCentral tela="agenda" erro={erro} ajuda={AJUDA}>
      <BarraDeFiltros
        {...daUrl}
        tela="agenda"
        placeholder="Buscar obrigação"
        total={dados.length}
        mostrando={linhas.length}
        definicoes={[
          { chave: 'situacao', rotulo: 'Situação', opcoes: SITUACOES },
          filtroDosMeses(dados.map(uma => uma.competencia)),
        ]}
      />
      {carregando && <Esqueleto linhas={5} altura="h-12" />}
      {!carregando && !erro && !dados.length && (
        <VazioDaCentral titulo="Nenhuma obrigação na agenda">Ela se monta sozinha, toda madrugada.</VazioDaCentral>
      )}
      {dados.length > 0 && (
        <DataTable
          noEndereco
          columns={COLUNAS}
          data={linhas}
          pageSize={50}
          emptyMessage="Nenhuma obrigação com estes filtros."
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => setAbertaId(id)}
        />
      )}
      {aberta && (
        <ObrigacaoNaAgenda
          o={aberta}
          aoFechar={() => setAbertaId('')}
          aoMarcar={confirmacao => {
            // Runs only after the write succeeded; a failed marking leaves the dialog open with
            // its error.
            setAbertaId('')
            notify(confirmacao)
          }}
        />
      )}
    </TelaDaCentral>
  )
}
