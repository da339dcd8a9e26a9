/*
 * Shows the patrols as a searchable list of cards and lets the user edit, delete or print QR codes
 * from them. Patrols marked as deleted are dropped first, and the client options, the totals and
 * the results all derive from what remains. Filter values come from the screen's filter hook;
 * posts and clients are turned into maps by id so that names can be looked up per card. Recent
 * runs are grouped by patrol and handed to the automatic start block of the card they belong to.
 * Editing is delegated to the parent through a callback, while deleting asks for confirmation and
 * then writes.
 */
import { Ban, Pencil, QrCode, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { partesNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useExecucoesDasNoites } from '../acompanhar/useExecucoesDoPeriodo'
import type { Ronda } from '../tipos'
import { programaDaRonda, temPrograma, tipoComPontos } from './descricaoDaRonda'
import { excluirRonda } from './excluirRonda'
import { InicioAutomatico } from './InicioAutomatico'
import { imprimirQrs } from './papelDosQrs'
import { visivelA } from './quemVe'
import { ehPontoBase, periodoDasNoites } from './rondaProgramacao'

/**
 * Key of the group for patrols without a known client. It doubles as the id of a filter option, so
 * the filter state can hold it just like a real client id.
 */
const SEM_CLIENTE = 'sem-cliente'

/**
 * The title carries an optional longer explanation on hover; the visible text has to make sense
 * without it.
 */
const Invisivel = ({ children, title }: { children: ReactNode; title?: string }) => (
  <p title={title} className="flex items-start gap-1.5 text-sm text-red-700">
    <Ban aria-hidden size={15} className="mt-0.5 shrink-0" />
    <span>{children}</span>
  </p>
)

/**
 * Both the consequence and the remedy depend on the kind of patrol: a base point needs a time
 * window, a route needs lap times. This must match the choice temPrograma makes between
 * janelasBase and horarios.
 */
const FaltaPrograma = ({ ehBase }: { ehBase: boolean }) => (
  <Invisivel
    title={
      ehBase
        ? 'Sem janela de horário, o ponto base não aparece no aparelho do vigilante'
        : 'Sem horários de volta, a ronda não aparece no aparelho do vigilante'
    }
  >
    Sem programação: invisível no aparelho.{' '}
    {ehBase ? 'Adicione uma janela de horário.' : 'Adicione os horários das voltas.'}
  </Invisivel>
)

interface Props {
  /**
   * Receives the whole patrol, not its id, so the parent can fill its form without another read.
   */
  aoEditar: (ronda: Ronda) => void
}

export function ListaDeRondas({ aoEditar }: Props) {
  const { ator } = useAuth()
  const notify = useToast()
  const agora = useAgora()
  const { data, carregando, erro } = useCollection('rondas')
  // excluirRonda keeps patrols that have already been run and only sets excluida on them, so they
  // still arrive in this collection and have to be hidden here.
  const rondas = data.filter(({ excluida }) => !excluida)
  // The period is derived from today's date in the calendar's time zone, so it moves on when agora
  // passes midnight with the screen left open.
  const { data: execucoes } = useExecucoesDasNoites(periodoDasNoites(partesNoFuso(agora).dataISO))
  const { data: postos } = usePostosVisiveis()
  const { data: clientes } = useCollection('clientes')
  // An empty string means the filter is off; clearing the filters sets both back to it.
  const [filtros, mudar] = useFiltrosDaTela({ busca: '', cliente: '' })
  const { gravar, gravando } = useGravacao()
  // With no actor both permissions are false. The edit and delete buttons then stay visible but
  // disabled.
  const podeEditar = !!ator && atorPode(ator, 'editar')
  const podeExcluir = !!ator && atorPode(ator, 'excluir')

  const postoPorId = mapaPorId(postos)
  const clientePorId = mapaPorId(clientes)
  // Grouped once here so that a card finds its own runs by id instead of scanning the full list. A
  // patrol without runs has no entry, hence the empty array given to its card.
  const execucoesDe = agruparPor(execucoes, ({ rondaId }) => rondaId)
  // A client id absent from the loaded clients counts the same as no client at all. Without the
  // has check, such a patrol would form a group of its own whose option had no name.
  const clienteDa = ({ clienteId }: Ronda) => (clienteId && clientePorId.has(clienteId) ? clienteId : SEM_CLIENTE)
  // Built from all listed patrols, before search or client filter, so the counts beside the client
  // names do not change while the user types.
  const porCliente = agruparPor(rondas, clienteDa)
  // Falls back to the word "posto" when there is no post or it is not among the visible ones. The
  // search receives that fallback too, whereas the card shows it only if the patrol has a postoId.
  const nomeDoPosto = ({ postoId }: Ronda) => (postoId && postoPorId.get(postoId)?.nome) || 'posto'

  // Both conditions must hold: the chosen client, compared through the same grouping key as the
  // options, and the text, looked for in the patrol, post and guard names.
  const achadas = rondas
    .filter(
      ronda =>
        (!filtros.cliente || clienteDa(ronda) === filtros.cliente) &&
        textoCasa(filtros.busca, ronda.nome, nomeDoPosto(ronda), ronda.funcionarioNome),
    )
    .toSorted((a, b) => compararTexto(a.nome, b.nome))

  // Whether the record is erased or merely marked as deleted is decided inside excluirRonda; the
  // confirmation text warns about both outcomes because this component does not know which one
  // will apply.
  async function excluir({ id, nome }: Ronda) {
    const sim = await pedirConfirmacao({
      titulo: `Excluir a ronda "${nome}"?`,
      mensagem:
        'Ela some do aparelho do vigilante. As rondas já feitas continuam guardadas. De uma que ninguém fez, saem também dos relatórios as noites em que faltou: para as guardar, ponha-a como inativa.',
      tom: 'perigo',
      confirmar: 'Excluir',
    })
    // A refusal leaves before gravar, so nothing is written and no message appears.
    if (!sim) return
    // The callback returns the success sentence only after the deletion has resolved. The second
    // argument names the action being attempted.
    await gravar(async () => {
      await excluirRonda(id)
      return 'Ronda excluída.'
    }, 'excluir a ronda')
  }

  function imprimir(ronda: Ronda) {
    // imprimirQrs reports a failure by returning a sentence, not by throwing, so its result has to
    // be checked.
    const problema = imprimirQrs(ronda)
    if (problema) notify(problema, 'error')
  }

  // The empty message waits until loading has ended without an error, otherwise a failed read
  // would look like an empty register. Its wording depends on the unfiltered total: with 4 patrols
  // and no match it blames the filters, with 0 it invites creating the first. On a card, the
  // missing schedule and missing audience warnings are independent and can appear together. The
  // delete buttons of all cards share one gravando flag, so a deletion in progress disables them
  // all.
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar ronda, posto ou vigilante…"
          />
        }
        filtros={[
          {
            rotulo: 'Cliente',
            valor: filtros.cliente,
            // The options arrive already sorted by name, with the group without a client appended
            // last. Sorting is turned off so that this group keeps its place at the end.
            aoMudar: cliente => mudar({ cliente }),
            ordenar: false,
            opcoes: [...porCliente]
              .filter(([id]) => id !== SEM_CLIENTE)
              .map(([id, dele]) => ({ id, nome: `${clientePorId.get(id)?.nome ?? ''} (${dele.length})` }))
              .toSorted((a, b) => compararTexto(a.nome, b.nome))
              .concat(
                porCliente.has(SEM_CLIENTE)
                  ? {
                      id: SEM_CLIENTE,
                      nome: `Rondas sem cliente vinculado (${porCliente.get(SEM_CLIENTE)?.length})`,
                    }
                  : [],
              ),
          },
        ]}
        mostrando={achadas.length}
        total={rondas.length}
        nomeDoItem={['ronda', 'rondas']}
        aoLimpar={() => mudar({ busca: '', cliente: '' })}
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas')} />}
      {carregando && <Esqueleto linhas={5} altura="h-20" />}
      {!carregando && !erro && !achadas.length && (
        <Vazio
          titulo={rondas.length ? 'Nenhuma ronda com estes filtros.' : 'Nenhuma ronda ainda.'}
          dica={!rondas.length && 'Comece por "Nova ronda": marque os pontos no mapa e diga os horários.'}
        />
      )}
      <ListaLonga itens={achadas} idDe={({ id }) => id} className="flex flex-col gap-3 pb-3" alturaDoItem={120}>
        {ronda => (
          <article className="cartao flex flex-col gap-2">
            <div className="flex flex-wrap items-start gap-x-4 gap-y-2">
              <div className="min-w-0 flex-1 basis-64 break-words">
                <h3 className="font-medium text-slate-900">{ronda.nome}</h3>
                <p className="text-sm text-slate-600">
                  {[tipoComPontos(ronda), ronda.postoId && nomeDoPosto(ronda), ronda.funcionarioNome]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
                <p className="text-sm text-slate-600">{programaDaRonda(ronda)}</p>
              </div>
              <div className="flex items-center gap-1">
                {ronda.status === 'Inativo' ? <Selo>Inativa</Selo> : <Selo tom="ok">Ativa</Selo>}
                {!ehPontoBase(ronda) && (
                  <Botao
                    variante="fantasma"
                    icone={<QrCode aria-hidden size={16} />}
                    title="Imprimir os QR codes dos checkpoints (reserva do GPS em área interna)"
                    onClick={() => imprimir(ronda)}
                  >
                    QRs
                  </Botao>
                )}
                <BotaoIcone title={`Editar ${ronda.nome}`} disabled={!podeEditar} onClick={() => aoEditar(ronda)}>
                  <Pencil aria-hidden size={16} />
                </BotaoIcone>
                <BotaoIcone
                  title={`Excluir ${ronda.nome}`}
                  disabled={!podeExcluir || gravando}
                  onClick={() => excluir(ronda)}
                >
                  <Trash2 aria-hidden size={16} />
                </BotaoIcone>
              </div>
            </div>
            {!temPrograma(ronda) && <FaltaPrograma ehBase={ehPontoBase(ronda)} />}
            {!visivelA(ronda).length && (
              <Invisivel>Sem posto nem pessoas: invisível no aparelho. Escolha o posto ou quem a faz.</Invisivel>
            )}
            <InicioAutomatico
              ronda={ronda}
              execucoes={execucoesDe.get(ronda.id) ?? []}
              podeEditar={podeEditar}
              agora={agora}
            />
          </article>
        )}
      </ListaLonga>
    </>
  )
}
