import { apitar, avisarNoAparelho, podeAvisarNoAparelho, vibrar } from '@nuvem/cliente/aparelho'
import { useEffect, useId, useRef } from 'react'
import { createPortal } from 'react-dom'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useDoc } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { useCamada, useFocoDeVolta } from '@/data/ui/janelas/camadas'
import { travarRolagem } from '@/data/ui/janelas/travarRolagem'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { idDoAparelhoLocal } from '@/shell/aparelho/vinculo'
import { useNavegar } from '@/shell/inicio/navegar'
import { marcarAvisoLido } from './marcarAvisoLido'

/** `equipe_avisos`, pelo uid: o que a central manda a uma pessoa; o próximo fica no lugar. */
export interface AvisoDaEquipe {
  id: string
  texto: string
  de: string
  criadoEm: string
  lidoEm?: string | null
  alarme?: boolean
  /** Só este aparelho o mostra; sem ele, todos os da pessoa. */
  aparelhoId?: string
  /** Um aviso novo traz outro `criadoEm`, e a conta recomeça. */
  repeticao?: { criadoEm: string; vezes: number; desde: string }
}

const VIBRACAO_MS = [400, 150, 400, 150, 600]
const ENTRE_CHAMADAS_MS = 4_000

/** O som é um favor do navegador: sem ele, o aviso continua na tela. */
function chamar(): void {
  try {
    vibrar(VIBRACAO_MS)
    apitar()
  } catch {}
}

interface PropsDoAviso {
  aviso: AvisoDaEquipe
  aoLer: () => void
}

function AvisoAberto({ aviso: { id: uid, texto, de, criadoEm, alarme }, aoLer }: PropsDoAviso) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const navegar = useNavegar()
  const id = useId()
  const painel = useRef<HTMLDivElement>(null)
  const entendi = useRef<HTMLButtonElement>(null)
  useCamada(painel)
  useFocoDeVolta()
  useEffect(travarRolagem, [])
  useEffect(() => entendi.current?.focus(), [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada aviso novo chama na hora, sem esperar a vez
  useEffect(() => {
    chamar()
    const relogio = setInterval(chamar, ENTRE_CHAMADAS_MS)
    return () => clearInterval(relogio)
  }, [criadoEm])

  const responder = () => {
    aoLer()
    // Quem também atende na central vê lá as conversas de todos: esta é a dele.
    navegar(`/app/mensagens?com=${uid}`)
  }
  return (
    <div
      ref={painel}
      role="alertdialog"
      aria-modal="true"
      aria-labelledby={`${id}-titulo`}
      aria-describedby={`${id}-texto`}
      className={juntarClasses(
        'camada-alarme fixed inset-0 flex overflow-y-auto p-6 text-[#ffffff]',
        // Fixas: um alarme tem a mesma cor em qualquer tema do aplicativo.
        alarme ? 'bg-[#7f1d1d]' : 'bg-[#1e1b4b]',
      )}
    >
      <div className="m-auto flex w-full max-w-xl flex-col items-center gap-6 text-center">
        <h2 id={`${id}-titulo`} className="text-lg font-semibold">
          {alarme ? '🚨 ALARME DA CENTRAL' : 'Aviso da central'}
        </h2>
        <p
          id={`${id}-texto`}
          className="max-w-full text-3xl font-semibold text-balance break-words whitespace-pre-line"
        >
          {texto}
        </p>
        <p className="opacity-80">{[de, horaDoInstante(criadoEm)].filter(Boolean).join(' · ')}</p>
        <div className="flex w-full flex-col gap-3 sm:w-72">
          <Botao ref={entendi} variante="secundario" className="min-h-14 text-lg!" onClick={aoLer}>
            Entendi ✔
          </Botao>
          {podeAbrir(role, 'mensagens', permissoes, isSuperAdmin) && (
            <button
              type="button"
              className="alvo rounded-md border border-[#ffffff]/40 font-medium"
              onClick={responder}
            >
              💬 Responder
            </button>
          )}
        </div>
      </div>
    </div>
  )
}

const ehParaEsteAparelho = ({ aparelhoId }: AvisoDaEquipe) => !aparelhoId || aparelhoId === idDoAparelhoLocal()

/** O que a central manda a quem está na rua: ocupa a tela inteira e chama até a pessoa dizer que leu. */
export function AlarmeDaCentral({ uid }: { uid: string }) {
  const { data } = useDoc<AvisoDaEquipe>('equipe_avisos', uid)
  const aviso = data && !data.lidoEm && ehParaEsteAparelho(data) ? data : null
  const anunciado = useRef<string>(null)

  useEffect(() => {
    if (!aviso || anunciado.current === aviso.criadoEm) return
    anunciado.current = aviso.criadoEm
    if (podeAvisarNoAparelho()) avisarNoAparelho('📢 Aviso da central', aviso.texto).catch(() => {})
  }, [aviso])

  return (
    aviso &&
    createPortal(<AvisoAberto aviso={aviso} aoLer={() => void marcarAvisoLido(aviso).catch(() => {})} />, document.body)
  )
}
