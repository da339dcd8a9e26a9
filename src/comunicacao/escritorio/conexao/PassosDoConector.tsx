/*
 * Draws the five installation steps as a numbered list and opens the bodies that suit the current
 * step. The caller supplies the step number and the two live pieces, pairing and connection, as
 * ready nodes, so the list keeps no state and calls no action itself. The manifest of published
 * versions feeds the first step, where one component describes the Windows installer and another
 * lists the remaining files.
 */
import { Check, Download } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoDeLink } from '@/data/ui/pagina/Botao'
import { ARQUIVO_DO_CONECTOR, linkDoConector, useVersaoDoConector } from '../../conector/useVersaoDoConector'

/**
 * Decimal megabytes, not 1,048,576 bytes: a file of 83,600,000 bytes gives 83.6 and is shown as 84
 * MB.
 */
const UM_MEGA = 1_000_000

function BotaoDoInstalador() {
  const manifesto = useVersaoDoConector()
  // Each link of the chain may be missing. Without a manifest the text says nothing was published;
  // with a manifest but no size, the version is shown alone.
  const bytes = manifesto?.arquivos?.[ARQUIVO_DO_CONECTOR]?.bytes
  return (
    <p className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <BotaoDeLink href={linkDoConector(ARQUIVO_DO_CONECTOR)} icone={<Download aria-hidden size={16} />}>
        Baixar o instalador para Windows
      </BotaoDeLink>
      <span className="text-xs text-slate-600">
        {manifesto
          ? `versão ${manifesto.versao}${bytes ? ` · ${Math.round(bytes / UM_MEGA)} MB` : ''}`
          : 'O programa ainda não foi publicado neste servidor: peça o instalador a quem cuida dele.'}
      </span>
    </p>
  )
}

function OutrosSistemas() {
  // A missing manifest becomes an empty object, so "not loaded" and "nothing but the Windows
  // installer" both end in the sentence of the next line.
  const arquivos = Object.keys(useVersaoDoConector()?.arquivos ?? {}).filter(nome => nome !== ARQUIVO_DO_CONECTOR)
  if (!arquivos.length) return <p>Não há um instalador para Mac publicado neste servidor.</p>
  return arquivos.map(nome => (
    <p key={nome}>
      <a className="font-medium text-marca-700 hover:underline" href={linkDoConector(nome)}>
        {nome}
      </a>
    </p>
  ))
}

interface Passo {
  titulo: string
  corpo: ReactNode
}

interface Props {
  /** De 1 a 5. */
  passo: number
  /**
   * When left out, it counts as false and the finished steps show only their titles.
   */
  mostrarFeitos?: boolean
  /** O que gera o código do computador. */
  pareamento: ReactNode
  /** O que mostra o QR do número. */
  conexao: ReactNode
}

/** Enquanto o computador não está pareado, os três primeiros passos fazem-se de uma vez. */
const ultimoAberto = (passo: number) => Math.max(3, passo)

export function PassosDoConector({ passo, mostrarFeitos, pareamento, conexao }: Props) {
  // Position gives the step its number, so inserting or moving an entry changes what `passo` means
  // to the caller. Titles serve as React keys and must stay distinct.
  const passos: Passo[] = [
    {
      titulo: 'Baixe o instalador no computador do escritório',
      corpo: (
        <>
          <p>Use o computador que fica ligado durante o expediente.</p>
          <BotaoDoInstalador />
          <details>
            <summary className="alvo cursor-pointer font-medium text-marca-700">O computador é um Mac</summary>
            <OutrosSistemas />
          </details>
        </>
      ),
    },
    {
      titulo: 'Instale o programa',
      corpo: (
        <>
          <p>
            Abra o arquivo baixado e clique em <strong>Avançar</strong> até <strong>Concluir</strong>. Não precisa de
            senha de administrador. Ele fica com o ícone da Tarvo, abre sozinho quando o computador liga e se atualiza
            sozinho.
          </p>
          <p className="text-xs text-slate-600">
            Se o Windows mostrar <strong>"O Windows protegeu o computador"</strong>, clique em{' '}
            <strong>Mais informações</strong> e depois em <strong>Executar assim mesmo</strong>. O navegador também pode
            pedir para confirmar o download.
          </p>
        </>
      ),
    },
    {
      titulo: 'Ligue o programa ao sistema',
      corpo: (
        <>
          <p>O programa abre pedindo um código. Gere o código aqui e digite na janela dele.</p>
          {pareamento}
        </>
      ),
    },
    { titulo: 'Conecte o número do chip', corpo: conexao },
    {
      titulo: 'Pronto',
      corpo: (
        <p>
          O programa fica perto do relógio do Windows. Pode fechar a janela dele; o número continua conectado enquanto o
          computador estiver ligado.
        </p>
      ),
    },
  ]
  return (
    <ol className="flex flex-col gap-4 text-sm text-slate-700">
      {passos.map(({ titulo, corpo }, i) => {
        const numero = i + 1
        // Strictly less: at step 5 the last item is the current one, not a finished one, and keeps
        // its number instead of the check mark.
        const feito = numero < passo
        // With passo 1 the limit is max(3, 1) = 3, so steps 1 to 3 open together. With passo 4,
        // steps 1 to 3 are finished and follow mostrarFeitos, 4 is open, and 5 is past the limit
        // of 4. A closed body is not rendered at all, so any state or timer inside the pairing or
        // connection node ends when its step closes.
        const aberto = numero === passo || (feito ? mostrarFeitos : numero <= ultimoAberto(passo))
        return (
          <li key={titulo} aria-current={numero === passo ? 'step' : undefined} className="flex gap-3">
            <span
              className={juntarClasses(
                'flex size-6 shrink-0 items-center justify-center rounded-full text-xs font-semibold tabular-nums',
                feito
                  ? 'bg-emerald-100 text-emerald-800'
                  : numero === passo
                    ? 'bg-marca-600 text-white'
                    : 'bg-slate-200 text-slate-700',
              )}
            >
              {feito ? <Check role="img" aria-label="Feito" size={14} /> : numero}
            </span>
            <div className="flex min-w-0 flex-1 flex-col gap-2">
              <h4 className="font-medium text-slate-900">{titulo}</h4>
              {aberto && corpo}
            </div>
          </li>
        )
      })}
    </ol>
  )
}
