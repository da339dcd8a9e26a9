/*
 * Shows one service order and drives its stage changes. The outer component subscribes to the
 * document and shows a skeleton or an explanation until there is data; the inner one receives the
 * normalised order and holds all the interaction. A stage button goes through passar, which checks
 * the move and then writes directly, asks for a reason, or opens a dialog. These routes converge
 * on mover, which first lets pending checklist saves settle. No state is updated by hand after a
 * write: what is shown comes from the order received as a prop.
 */
import { ArrowLeft, Pencil, Printer } from 'lucide-react'
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { fotoParaOPapel } from '@/data/fotos/enderecos'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { temServidor } from '@/data/offline/useTemServidor'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useSaidaDoPapel } from '@/frota/useSaidaDoPapel'
import { useAuth } from '@/sessao/contexto'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { mudaOrdens } from '../direitos'
import { EtiquetaDoPrazo, SeloDaOrdem } from '../EtiquetaDoPrazo'
import { JanelaDaOrdem } from '../formulario/JanelaDaOrdem'
import { type MovimentoDaOrdem, moverOrdem } from '../gravarOrdem'
import { lerOrdem } from '../leituraDaOrdem'
import {
  estaAtivaAOrdem,
  MINIMO_DO_MOTIVO,
  type OrdemServico,
  PASSAGENS,
  problemasDaPassagem,
  type SituacaoDaOrdem,
} from '../ordemDeServico'
import { papelDaOrdem } from '../papelDaOrdem'
import { Andamento } from './Andamento'
import { Conferencia } from './Conferencia'
import { acaoDaEtapa, MENSAGENS_DO_MOTIVO, pedeMotivo } from './etapas'
import { FotosDaOrdem } from './FotosDaOrdem'
import { JanelaDoAceite } from './JanelaDoAceite'
import { JanelaDeAgendar, JanelaDePausar } from './JanelasDaEtapa'
import { Historico, OAceite, OServico, QuemEComQue } from './PartesDaOrdem'
import { useConferencia } from './useConferencia'

/**
 * Below the lg breakpoint the column wrapper dissolves (display: contents), so the cards of both
 * columns become items of the same grid. That is what lets order-last on a card push it below
 * cards of the other column.
 */
const COLUNA = 'max-lg:contents lg:flex lg:flex-col lg:gap-4'

/**
 * Starts with a space because it is appended directly to the cancellation message.
 */
const ACABA_A_SERIE =
  ' Ela se repete, e a próxima também não se abre: para pular só esta data, mude o início em "Editar".'

/** Quem pede o aceite do cliente não conclui sem ele. */
const etapasQueSeOferecem = ({ situacao, exigeAceite }: OrdemServico): readonly SituacaoDaOrdem[] =>
  (PASSAGENS[situacao] ?? []).filter(para => !(exigeAceite && situacao === 'execucao' && para === 'concluida'))

export function OrdemAberta({ id, aoVoltar }: { id: string; aoVoltar: () => void }) {
  const { data: ordem, carregando, erro, semCopia } = useDoc('ordens_servico', id)
  // Data wins over the loading and error flags, so an order already at hand stays on screen. The
  // hooks that need an order live in the inner component, which mounts only once there is one.
  if (ordem) return <Ordem ordem={lerOrdem(ordem)} aoVoltar={aoVoltar} />
  return (
    <Pagina>
      {carregando ? (
        <Esqueleto linhas={6} altura="h-16" />
      ) : (
        <Vazio
          titulo={porQueNaoAparece(
            { erro, semCopia },
            'esta ordem',
            'Esta ordem não existe, ou o seu acesso não a mostra',
          )}
          acao={<Botao onClick={aoVoltar}>Ver as ordens</Botao>}
        />
      )}
    </Pagina>
  )
}

function Ordem({ ordem, aoVoltar }: { ordem: OrdemServico; aoVoltar: () => void }) {
  const { id, numero, titulo, situacao, proximaOsId } = ordem
  const { ator } = useAuth()
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const papel = useSaidaDoPapel('a ordem de serviço')
  const agora = useAgora()
  const { gravar, gravando } = useGravacao()
  const conferencia = useConferencia(ordem)
  // One value for all the dialogs, so at most one is open at a time.
  const [janela, setJanela] = useState<'editar' | 'agendar' | 'pausar' | 'aceite' | null>(null)
  // Null both when nobody is signed in and when the person may not change orders. The stage
  // buttons, the acceptance dialog and mover depend on it.
  const autor = ator && mudaOrdens(ator) ? { uid: ator.uid, nome: ator.nome } : null
  // Stricter than having an author: editing, ticking and attaching photos also need the order to
  // be active. The stage buttons ask only for the author, so a stage outside the active ones can
  // still offer its moves.
  const mexe = !!autor && estaAtivaAOrdem(ordem)
  const fechar = () => setJanela(null)

  // The single write path for stage changes, shared by the direct buttons and the dialogs. It
  // resolves to the message for the person, or to null when there is no author and nothing was
  // written.
  async function mover(movimento: Omit<MovimentoDaOrdem, 'em'>): Promise<string | null> {
    if (!autor) return null
    // Must come before the move. Ticks are saved one by one, and a request for acceptance sent
    // right after the last tick could otherwise reach the server while it still sees that item as
    // open. Without a server it returns at once.
    await conferencia.assentar()
    // The time is taken after the wait, so the recorded moment is that of the move and not of the
    // click.
    const { proxima } = await moverOrdem(id, { ...movimento, em: agoraEmISO() }, autor)
    // Finishing a recurring order may open its successor; its number then takes the place of the
    // generic message.
    if (proxima) return `Ordem concluída. A próxima, ${proxima}, já está agendada.`
    return temServidor() ? 'Ordem atualizada.' : 'Ordem atualizada neste aparelho: sobe quando o sinal voltar.'
  }

  // Order of decisions: reject with all problems at once, then the moves that have their own
  // dialog, then those that need no reason, and last those that ask for one.
  async function passar(para: SituacaoDaOrdem) {
    // Quem aceitou, a janela do aceite é que pergunta.
    const comAceite = situacao === 'aceite' && para === 'concluida'
    // Checks what is on screen, including ticks still being saved. Using the order as received
    // would report an item as missing just after it was ticked.
    const comoSeVe = { ...ordem, checklist: conferencia.itens }
    // When concluding from acceptance, the requirement is switched off for this check only,
    // because the acceptance data does not exist until its dialog collects it. The order itself is
    // not changed.
    const problemas = problemasDaPassagem(comAceite ? { ...comoSeVe, exigeAceite: false } : comoSeVe, para)
    if (problemas.length) return notify(problemas.join(' '), 'error')
    if (para === 'agendada') return setJanela('agendar')
    if (para === 'pausada') return setJanela('pausar')
    if (comAceite) return setJanela('aceite')
    const acao = acaoDaEtapa(situacao, para)
    // Moves without an entry in MENSAGENS_DO_MOTIVO, such as starting or asking for acceptance,
    // are written straight away. Past this line the type guard has narrowed the stage, which makes
    // the message lookup below valid.
    if (!pedeMotivo(para)) return void gravar(() => mover({ para }), 'mudar a etapa da ordem')
    // The series warning is added only when cancelling an order that repeats and has no successor
    // yet. With recorrenciaDias 7 and proximaOsId empty it appears; once the next order exists,
    // cancelling this one does not end the series.
    const motivo = await pedirTexto({
      titulo: acao,
      mensagem:
        MENSAGENS_DO_MOTIVO[para] +
        (para === 'cancelada' && ordem.recorrenciaDias && !proximaOsId ? ACABA_A_SERIE : ''),
      rotulo: 'Motivo',
      minimo: MINIMO_DO_MOTIVO,
      confirmar: acao,
      ...(para === 'cancelada' && { tom: 'perigo', cancelar: 'Voltar' }),
    })
    // Null means the question was dismissed, and nothing is written.
    if (motivo !== null) await gravar(() => mover({ para, motivo }), 'mudar a etapa da ordem')
  }

  const imprimir = () =>
    papel.imprimir(async () => {
      // The signature is fetched inside the callback, so its loading is part of the print job and
      // happens only when someone prints. Orders without a signature pass null.
      const assinatura = ordem.aceite?.assinaturaUrl
      return papelDaOrdem(ordem, marcaDaIdentidade(identidade), assinatura ? await fotoParaOPapel(assinatura) : null)
    })

  return (
    <Pagina>
      <TituloDaPagina
        titulo={titulo}
        subtitulo={
          <>
            {numero} <SeloDaOrdem situacao={situacao} /> <EtiquetaDoPrazo os={ordem} agora={agora} />
          </>
        }
        acoes={
          <>
            <Botao variante="secundario" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
              Todas as ordens
            </Botao>
            <Botao
              variante="secundario"
              icone={<Printer aria-hidden size={16} />}
              disabled={!!papel.ocupado}
              onClick={imprimir}
            >
              Imprimir
            </Botao>
            {mexe && (
              <Botao variante="secundario" icone={<Pencil aria-hidden size={16} />} onClick={() => setJanela('editar')}>
                Editar
              </Botao>
            )}
          </>
        }
      />
      <SecaoDaPagina>
        <Andamento ordem={ordem} />
        {autor && (
          <div className="mt-4 flex flex-wrap gap-2 empty:hidden">
            {etapasQueSeOferecem(ordem).map((para, i) => (
              <Botao
                key={para}
                variante={para === 'cancelada' ? 'fantasma' : i ? 'secundario' : 'primario'}
                disabled={gravando}
                onClick={() => void passar(para)}
              >
                {acaoDaEtapa(situacao, para)}
              </Botao>
            ))}
          </div>
        )}
        {ordem.pausa && <p className="mt-3 text-sm text-slate-700">Pausada: {ordem.pausa.motivo}</p>}
        {situacao === 'recusada' && <p className="mt-3 text-sm text-red-700">Recusada: {ordem.recusa?.motivo}</p>}
        {proximaOsId && (
          <p className="mt-3 text-sm">
            <LinkDeRota to={`/app/ordens-servico?os=${proximaOsId}`}>Ver a próxima ordem desta série</LinkDeRota>
          </p>
        )}
      </SecaoDaPagina>
      {/* No telefone, a conferência e as fotos vêm logo depois do serviço, e a história por último. */}
      <div className="grid items-start gap-4 *:min-w-0 lg:grid-cols-3">
        <div className={juntarClasses(COLUNA, 'lg:col-span-2')}>
          <OServico ordem={ordem} />
          <QuemEComQue ordem={ordem} />
          <Historico ordem={ordem} />
        </div>
        <div className={COLUNA}>
          <Conferencia {...conferencia} mexe={mexe} />
          <FotosDaOrdem ordem={ordem} autor={mexe ? autor : null} />
          <OAceite ordem={ordem} />
        </div>
      </div>
      {janela === 'editar' && <JanelaDaOrdem ordem={ordem} aoFechar={fechar} aoSalvar={fechar} />}
      {janela === 'agendar' && <JanelaDeAgendar ordem={ordem} mover={mover} aoFechar={fechar} />}
      {janela === 'pausar' && <JanelaDePausar ordem={ordem} mover={mover} aoFechar={fechar} />}
      {janela === 'aceite' && autor && <JanelaDoAceite ordem={ordem} autor={autor} mover={mover} aoFechar={fechar} />}
    </Pagina>
  )
}
