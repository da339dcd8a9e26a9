/*
 * Shows how many people of each role worked the night and lets the user confirm or correct those
 * numbers. The counts come from the check-ins until a confirmed summary exists, and from then on
 * that summary is what the fields display. Typing in a field and pressing a button both end in
 * confirmar, which hands mudar a whole summary plus the signed-in user's name. If the confirmed
 * numbers stop matching the door, a notice quotes the door's count and offers to go back to it.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { contarPorFuncao, quantosPorFuncao } from './presencasNoRelatorio'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

const MAIOR_EQUIPE = 9_999

/**
 * Row order is ignored, so the same counts listed in another sequence raise no notice.
 */
const mesmoResumo = (a: readonly { qtd: number; funcao: string }[], b: typeof a) =>
  a.length === b.length && a.every(({ qtd, funcao }) => b.some(outro => outro.funcao === funcao && outro.qtd === qtd))

/** Quantos de cada função a casa vai conferir: os da porta, se ninguém os corrigir. */
export function ConferirEfetivo({ f, presencas, mudar }: RelatorioNaTela) {
  const { ator } = useAuth()
  const daPorta = contarPorFuncao(presencas)
  const confirmado = f.efetivoConfirmado
  const resumo = confirmado?.resumo ?? daPorta
  if (!presencas.length)
    return <p className="text-sm text-slate-700">Ninguém fez check-in nesta noite: não há efetivo para relatar.</p>
  const confirmar = (novo: typeof resumo) => mudar({ efetivoConfirmado: { resumo: novo, por: ator?.nome ?? '' } })
  return (
    <>
      <ul className="divide-y divide-slate-100">
        {resumo.map(({ qtd, funcao }) => (
          <li key={funcao} className="flex items-center justify-between gap-3 py-1.5 text-sm">
            <span>{funcao}</span>
            <CampoTexto
              aria-label={`Quantos: ${funcao}`}
              inputMode="numeric"
              className="w-20 text-right tabular-nums"
              value={String(qtd)}
              aoMudar={texto => {
                // Only digits survive: "1a2" becomes 12, an emptied field becomes 0, and 12345 is
                // cut to 9999.
                const novo = Math.min(MAIOR_EQUIPE, Number(texto.replace(/\D/g, '')))
                // The first keystroke already confirms every role, since the untouched rows are
                // saved along with the edited one.
                confirmar(resumo.map(linha => (linha.funcao === funcao ? { funcao, qtd: novo } : linha)))
              }}
            />
          </li>
        ))}
      </ul>
      {confirmado && !mesmoResumo(confirmado.resumo, daPorta) && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={() => confirmar(daPorta)}>
              Usar os da porta
            </Botao>
          }
        >
          Na porta: {quantosPorFuncao(daPorta)}.
        </Aviso>
      )}
      {confirmado ? (
        <p className="text-sm text-emerald-800">Confirmado por {confirmado.por}.</p>
      ) : (
        <Botao className="self-start" onClick={() => confirmar(daPorta)}>
          Confirmar o efetivo
        </Botao>
      )}
    </>
  )
}
