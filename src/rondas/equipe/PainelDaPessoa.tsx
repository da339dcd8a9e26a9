/*
 * Gathers the actions for one chosen person: sending a notice, firing an alarm, and loading,
 * summarising or printing a route. The message text and the period being edited are local state,
 * while the loaded route comes from the parent and returns as a prop after a search. Both the
 * message and route sections run their async work through useGravacao, whose busy flag blocks
 * their buttons meanwhile.
 */
import { BellRing, Printer, Route, Send, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { mandarAlarme, mandarAviso } from '@/comunicacao/recados/mandarMensagem'
import { formatarDistancia, formatarMinutosDoRastro, resumoDoRastro } from '@/data/mapa/rastro'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { minutosSemSinal } from './situacaoDaPosicao'
import { CamposDoPeriodo } from './trajeto/CamposDoPeriodo'
import { imprimirTrajeto } from './trajeto/imprimirTrajeto'
import { erroNoPeriodo, periodoDeHoje, type TrajetoDaPessoa, type useTrajeto } from './useTrajeto'

interface Props {
  posicao: PosicaoAoVivo
  agora: number
  trajeto: TrajetoDaPessoa | null
  /**
   * Taken from the hook's own return type, so a change to the signature of `buscar` shows up here
   * at compile time.
   */
  buscarTrajeto: ReturnType<typeof useTrajeto>['buscar']
  aoFechar: () => void
}

/** O que a central faz com quem escolheu no mapa: chama, avisa e vê por onde andou. */
export function PainelDaPessoa({ posicao, agora, trajeto, buscarTrajeto, aoFechar }: Props) {
  // The scroll effect runs once per mount. The page keys this panel by uid, so choosing someone
  // else mounts a new one, which scrolls again and starts with fresh text and period. 'nearest'
  // does not move the page if the panel is already in view.
  const painel = useRef<HTMLElement>(null)
  // No celular, quem se escolheu no fim da lista abriria fora da vista.
  useEffect(() => painel.current?.scrollIntoView({ block: 'nearest' }), [])
  return (
    <section ref={painel} aria-label={posicao.nome} className="cartao flex scroll-my-4 flex-col gap-4">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 className="truncate font-semibold text-slate-900">{posicao.nome}</h3>
          <p className="text-sm text-slate-600">
            {[posicao.role, `há ${minutosSemSinal(posicao, agora)} min`].filter(Boolean).join(' · ')}
          </p>
        </div>
        <BotaoIcone title="Fechar" onClick={aoFechar}>
          <X aria-hidden size={16} />
        </BotaoIcone>
      </div>
      <Chamar para={posicao.uid} />
      <Trajeto posicao={posicao} trajeto={trajeto} buscar={buscarTrajeto} />
    </section>
  )
}

/**
 * Notice and alarm share one text box but differ on blank text: a message of only spaces disables
 * the notice button, while the alarm can still be fired.
 */
function Chamar({ para }: { para: string }) {
  const { profile, role, permissoes, isSuperAdmin } = useAuth()
  const [texto, setTexto] = useState('')
  const alarme = useGravacao({ frase: () => 'Erro ao disparar o alarme.' })
  const aviso = useGravacao({ frase: () => 'Erro ao enviar.' })
  // Each action has its own useGravacao so that each has its own error phrase. Joining the two
  // flags keeps one from starting while the other is still running.
  const enviando = alarme.gravando || aviso.gravando
  const destino = { para, de: profile?.nome }

  async function disparar() {
    const foi = await alarme.gravar(async () => {
      await mandarAlarme(destino, texto)
      return '🚨 Alarme disparado — repete a cada 1 min até a pessoa confirmar (máx. 30).'
    })
    // The text is cleared only after success; on a failure it stays in the box for another try.
    if (foi) setTexto('')
  }
  async function enviar() {
    const foi = await aviso.gravar(async () => {
      await mandarAviso(destino, texto)
      return 'Enviado — alarme no celular e registrado no histórico.'
    })
    if (foi) setTexto('')
  }

  return (
    <div className="flex flex-col gap-2">
      <CampoForm label="Mensagem para o celular">
        <CaixaDeTexto rows={2} maxLength={500} value={texto} aoMudar={setTexto} />
      </CampoForm>
      <div className="flex flex-wrap gap-2">
        <Botao
          icone={<Send aria-hidden size={16} />}
          disabled={enviando || !texto.trim()}
          onClick={() => void enviar()}
        >
          Enviar
        </Botao>
        <Botao
          variante="perigo"
          icone={<BellRing aria-hidden size={16} />}
          title="Toca no celular até a pessoa confirmar; sem texto, pede que ela fale com a central"
          disabled={enviando}
          onClick={() => void disparar()}
        >
          Disparar alarme
        </Botao>
        {podeAbrir(role, 'mensagens', permissoes, isSuperAdmin) && (
          <LinkDeRota to={`/app/mensagens?com=${para}`} className="self-center text-sm">
            Ver a conversa
          </LinkDeRota>
        )}
      </div>
    </div>
  )
}

interface PropsDoTrajeto extends Pick<Props, 'posicao' | 'trajeto'> {
  buscar: Props['buscarTrajeto']
}

/**
 * Searching and printing share one `gravando`, so neither button can be pressed while the other's
 * work is running.
 */
function Trajeto({ posicao: { uid, nome }, trajeto, buscar }: PropsDoTrajeto) {
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  // The function is passed, not called, so React runs it only for the first render and later
  // renders keep what was typed.
  const [periodo, setPeriodo] = useState(periodoDeHoje)
  // An Error shows its own message, so what `buscar` or the printing throws is what the person
  // reads.
  const { gravar, gravando } = useGravacao({ frase: erro => (erro instanceof Error ? erro.message : '') })
  // A route belonging to another uid counts as none, which hides both the print button and the
  // summary.
  const dela = trajeto?.uid === uid ? trajeto : null
  const resumo = dela && resumoDoRastro(dela.pontos)

  function ver() {
    // An invalid period stops here with a notification, and no search is made.
    const erro = erroNoPeriodo(periodo)
    if (erro) notify(erro, 'error')
    else
      void gravar(async () => {
        // Nothing is read from the call here: the route arrives through the `trajeto` prop, and
        // the summary and print button then appear.
        await buscar(uid, nome, periodo)
        return ''
      })
  }
  // Uses the period stored with the route, not the one in the fields. After loading 08:00 to 10:00
  // and editing the end to 12:00, printing still says 08:00 to 10:00, matching the points on the
  // page.
  const imprimir = ({ pontos, nasVias, periodo: doTrajeto }: TrajetoDaPessoa) =>
    gravar(async () => {
      await imprimirTrajeto({ ...doTrajeto, pontos, rotaNasVias: nasVias, nome, marca: marcaDaIdentidade(identidade) })
      return ''
    })

  return (
    <div data-sem-aviso className="flex flex-col gap-3 border-t border-slate-200 pt-4">
      <CamposDoPeriodo periodo={periodo} aoMudar={setPeriodo} />
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" icone={<Route aria-hidden size={16} />} disabled={gravando} onClick={ver}>
          Ver o trajeto
        </Botao>
        {dela && (
          <Botao
            variante="secundario"
            icone={<Printer aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => void imprimir(dela)}
          >
            Imprimir
          </Botao>
        )}
      </div>
      {dela && resumo && (
        <p className="text-sm text-slate-600">
          {formatarDistancia(resumo.distanciaM)} em {formatarMinutosDoRastro(resumo.duracaoMin)} ·{' '}
          {pluralizar(dela.paradas.length, 'parada', 'paradas')}
        </p>
      )}
    </div>
  )
}
