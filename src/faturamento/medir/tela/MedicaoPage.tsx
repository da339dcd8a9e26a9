/*
 * Lists the measurements with their indicators and filters, and opens, duplicates or deletes them.
 * The open measurement lives in the URL parameter `medicao`, so the list, the new-measurement
 * button and duplication all open the window by changing that parameter. List and window wait
 * until the data has been read without error. Duplicating builds next month's measurement from an
 * existing one, adjusts it to the contract as it stands in that month, saves it and then opens it.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { Plus } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { deleteItem } from '@/data/gravacao/itens'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { contratoNoMes } from '../../contratos/contratoNoMes'
import { contratoAteOEncerramento } from '../../contratos/contratoSituacao'
import { criarMedicao } from '../gravarMedicao'
import { filtrarMedicoes, resumoDasMedicoes } from '../listaDeMedicoes'
import {
  comOsPostosDoMes,
  medicaoDoMesSeguinte,
  paraMontar,
  postosComOValorDoMes,
  recusaDeDuplicar,
} from '../montarMedicao'
import type { Medicao } from '../tipos'
import { JanelaDaMedicao } from './JanelaDaMedicao'
import { TabelaDeMedicoes } from './TabelaDeMedicoes'
import { type DadosDasMedicoes, useMedicoes } from './useMedicoes'

/**
 * Marks a new measurement in the URL; the page turns it into the empty id that the window expects.
 */
const NOVA = 'nova'
const SITUACOES = ['Aberta', 'Fechada', 'Faturada']

/**
 * The `Map` keeps one option per id, in order of first appearance but with the last name seen: a
 * client listed as "Aurora" and later as "Aurora II" gives one option, "Aurora II".
 */
const opcoesDe = (medicoes: readonly Medicao[], par: (medicao: Medicao) => [string, string]) =>
  [...new Map(medicoes.map(par))].map(([id, nome]) => ({ id, nome }))

function useAcoesDaLista(
  { medicoes, contratos, clientes, encerramentos, postos }: DadosDasMedicoes,
  abrir: (id: string) => void,
) {
  const notificar = useToast()
  const [duplicando, setDuplicando] = useState('')

  async function aoDuplicar(medicao: Medicao) {
    // Checked before the row is marked as busy, because this early return never reaches the line
    // that clears the mark.
    const recusa = recusaDeDuplicar(medicao, medicoes)
    if (recusa) return notificar(recusa, 'error')
    setDuplicando(medicao.id)
    try {
      // Counted from the month of the copied measurement, not from today: a copy of 2025-04 is for
      // 2025-05.
      const mes = proximaCompetencia(medicao.competencia)
      const nova = medicaoDoMesSeguinte(medicao, mes, novoId)
      const contrato = contratos.get(medicao.contratoId)
      const doContrato = encerramentos.filter(({ contratoId }) => contratoId === contrato?.id)
      // Stays undefined when the contract isn't among the data. `doMes` is then undefined too, and
      // the copy keeps the posts it brought from the earlier month.
      const vigente = contrato && contratoAteOEncerramento(contrato, doContrato)
      const { competencia, montadaCom } = medicao
      // The values are adjusted first, then the posts. `nova` temporarily takes back the old month
      // and its `montadaCom`, so the first step starts from what the posts were assembled with
      // before moving to `mes`.
      const doMes = vigente && {
        postos: comOsPostosDoMes(
          postosComOValorDoMes({ ...nova, competencia, montadaCom }, vigente, mes),
          vigente,
          postos,
          { de: competencia, para: mes },
        ),
        montadaCom: paraMontar(vigente, mes),
      }
      // The contract may have another client in the new month, so that client wins; the copied one
      // is the fallback.
      const { clienteId = nova.clienteId } = contrato ? contratoNoMes(contrato, mes) : nova
      const clienteNome = clientes.get(clienteId)?.nome ?? nova.clienteNome
      // `doMes` is spread last so that its posts and `montadaCom` replace the copied ones. The
      // window opens only after the measurement has been created and its id is known.
      abrir(await criarMedicao({ ...nova, clienteId, clienteNome, ...doMes }))
      notificar(`Medição de ${mesBr(mes)} criada a partir da de ${mesBr(medicao.competencia)} — agora é apurar.`)
    } catch (erro) {
      notificar(`Não consegui duplicar. ${(erro as Error).message}`, 'error')
    }
    // Reached after success and after failure alike, since the `catch` doesn't throw again.
    setDuplicando('')
  }

  async function aoExcluir({ id, clienteNome, competencia }: Medicao) {
    const confirmou = await pedirConfirmacao({
      titulo: 'Excluir a medição aberta?',
      mensagem: `${mesBr(competencia)} de ${clienteNome} volta a ser faturado pelo valor cheio do contrato.`,
      confirmar: 'Excluir',
      tom: 'perigo',
    })
    // Nothing is deleted without confirmation, and a failed deletion becomes a notice instead of
    // an unhandled rejection.
    if (confirmou)
      await deleteItem('medicoes', id).catch(erro => notificar(mensagemDeErro(erro, 'excluir a medição'), 'error'))
  }
  return { duplicando, aoDuplicar, aoExcluir }
}

/**
 * Serves as the starting state, as the value that clears the filters and as the list of valid
 * field names for `por`.
 */
const SEM_FILTRO = { busca: '', competencia: '', clienteId: '', status: '' as const }

function Lista({ dados, abrir }: { dados: DadosDasMedicoes; abrir: (id: string) => void }) {
  const { medicoes, contratos } = dados
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  // The fields follow `filtro` at once while the table filters by the deferred copy, so typing
  // stays fluid on a long list.
  const adiado = useDeferredValue(filtro)
  const acoes = useAcoesDaLista(dados, abrir)
  const mostradas = useMemo(
    () => filtrarMedicoes(medicoes, adiado, id => contratos.get(id)?.numero),
    [medicoes, adiado, contratos],
  )
  // Without a chosen month the indicators show the previous one: on 10 May 2025 that is 2025-04.
  const mes = filtro.competencia || mesAnterior(hoje().slice(0, 7))
  // Computed from all the measurements, so searching or filtering by client or status leaves the
  // indicators unchanged; only the month affects them.
  const resumo = useMemo(() => resumoDasMedicoes(medicoes, mes), [medicoes, mes])
  const [meses, clientes] = useMemo(
    () => [
      opcoesDe(medicoes, ({ competencia }) => [competencia, mesBr(competencia)]),
      opcoesDe(medicoes, ({ clienteId, clienteNome }) => [clienteId, clienteNome]),
    ],
    [medicoes],
  )
  // Ties a control to one filter field, reading its value and sending back a change with that key
  // alone.
  const por = (campo: keyof typeof SEM_FILTRO) => ({
    valor: filtro[campo],
    aoMudar: (valor: string) => filtrar({ [campo]: valor }),
  })
  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            { rotulo: 'Abertas', valor: resumo.abertas, apoio: 'de qualquer mês' },
            { rotulo: `Fechadas em ${mesBr(mes)}`, valor: resumo.fechadasNoMes },
            { rotulo: `Medido em ${mesBr(mes)}`, valor: formatarCentavos(resumo.valorMedidoNoMesCentavos) },
            { rotulo: 'Aguardando fatura', valor: resumo.aguardandoFaturaNoMes, apoio: `de ${mesBr(mes)}` },
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={<CaixaDeBusca {...por('busca')} placeholder="Cliente, contrato ou posto…" />}
        filtros={[
          { rotulo: 'Competência', opcoes: meses, todos: 'Todas', ordenar: false, ...por('competencia') },
          { rotulo: 'Cliente', opcoes: clientes, ...por('clienteId') },
          { rotulo: 'Situação', opcoes: SITUACOES, todos: 'Todas', ordenar: false, ...por('status') },
        ]}
        mostrando={mostradas.length}
        total={medicoes.length}
        nomeDoItem={['medição', 'medições']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
      />
      <TabelaDeMedicoes
        medicoes={mostradas}
        numeroDoContrato={id => contratos.get(id)?.numero}
        aoAbrir={({ id }) => abrir(id)}
        {...acoes}
      />
    </>
  )
}

export function MedicaoPage() {
  const dados = useMedicoes()
  const { medicoes, carregando, erro } = dados
  // Fechada sem a configuração fiscal, ou sem os encerramentos, a medição congelaria valores errados.
  const lidas = !carregando && !erro
  const [parametros, trocarParametros] = useParametrosDaUrl()
  // Replaces the current history entry, so opening and closing windows doesn't pile up steps for
  // the back button. Closing passes an empty id.
  const abrir = (medicao: string) => trocarParametros(comParametros({ medicao }), { replace: true })
  const pedida = parametros.get('medicao')
  // Three outcomes: an empty string for a new measurement, an id for one found in the list, and
  // undefined when nothing is asked for or the id is unknown. The window must therefore be tested
  // against undefined, because the empty string is falsy. One just created opens when the list
  // includes it.
  const aberta = pedida === NOVA ? '' : medicoes.find(({ id }) => id === pedida)?.id
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Medições"
        subtitulo="Para o contrato que se fatura pelo que foi entregue: turnos cobertos, indicadores e o atesto do cliente."
        acoes={
          <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrir(NOVA)}>
            Nova medição
          </Botao>
        }
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as medições')} />}
      {carregando && <Esqueleto linhas={6} altura="h-12" />}
      {lidas && medicoes.length > 0 && <Lista dados={dados} abrir={abrir} />}
      {lidas && !medicoes.length && (
        <Vazio
          titulo="Nenhuma medição ainda"
          dica="Crie uma, escolha o contrato e o mês, e apure os turnos da escala e do ponto."
        />
      )}
      {lidas && aberta !== undefined && (
        <JanelaDaMedicao key={aberta} dados={dados} id={aberta} aoFechar={() => abrir('')} />
      )}
    </Pagina>
  )
}
