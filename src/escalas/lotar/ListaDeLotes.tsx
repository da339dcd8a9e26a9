/*
 * Lists the batches already applied, newest first, each with its reason, author and date, and on
 * demand the people it changed or left out. The query limit is state: asking for older ones raises
 * it and reads again from the top. Undoing is handed to the parent by id, and the button appears
 * only for a batch not yet undone and when the parent supplies aoDesfazer.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { Layers } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { LoteDeEscala } from '../tipos'
import { LOTES } from './gravarLote'
import { PessoasDoLote } from './PessoasDoLote'

const POR_VEZ = 20

interface Props {
  /** Ausente para quem não pode desfazer. */
  aoDesfazer?: (loteId: string) => void
}

function Lote({ lote, aoDesfazer }: Props & { lote: LoteDeEscala }) {
  // Kept per batch, so several can be open at once. The lists of people are not rendered while it
  // is closed.
  const [aberto, setAberto] = useState(false)
  const { titulo, total, em, porNome, motivo, aPartirDe, desfeitoEm } = lote
  // A batch without aPartirDe leaves an empty entry here, and filter(Boolean) drops it before the
  // join, so no separator is left dangling.
  const fatos = [
    pluralizar(total, 'lotação', 'lotações'),
    aPartirDe && `vale desde ${diaBr(aPartirDe)}`,
    `${porNome}, ${dataHoraBrAs(em)}`,
  ]
  return (
    <li className="flex flex-col gap-3 p-3">
      <div className="flex flex-wrap items-center gap-2">
        <div className="min-w-0 flex-1 basis-72 text-sm text-slate-600">
          <p className="font-medium text-slate-900 first-letter:uppercase">{titulo}</p>
          <p>{motivo}</p>
          <p className="text-xs">{fatos.filter(Boolean).join(' · ')}</p>
          {desfeitoEm && (
            <p className="text-xs">{`Desfeito por ${lote.desfeitoPor}, ${dataHoraBrAs(desfeitoEm)}: ${lote.desfeitoResumo}.`}</p>
          )}
        </div>
        {desfeitoEm && <Selo>Desfeito</Selo>}
        <Botao variante="escritorio" aria-expanded={aberto} onClick={() => setAberto(!aberto)}>
          Quem mudou
        </Botao>
        {!desfeitoEm && aoDesfazer && (
          <Botao variante="escritorio" onClick={() => aoDesfazer(lote.id)}>
            Desfazer…
          </Botao>
        )}
      </div>
      {aberto && <PessoasDoLote titulo="O que mudou" pessoas={lote.itens} />}
      {aberto && <PessoasDoLote titulo="Ficaram de fora" pessoas={lote.foraDoLote} />}
    </li>
  )
}

export function ListaDeLotes({ aoDesfazer }: Props) {
  // A growing limit rather than a page number: 20, then 40, then 60, with the earlier rows
  // included each time.
  const [quantos, setQuantos] = useState(POR_VEZ)
  const {
    data: lotes,
    carregando,
    erro,
  } = useCollection<LoteDeEscala>(LOTES, ordenarPor('em', 'desc'), limitar(quantos))
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os lotes')} />
  // The skeleton appears only when there is nothing to show, so rows already in hand stay on
  // screen during a new read.
  if (carregando && !lotes.length) return <Esqueleto linhas={3} />
  if (!lotes.length)
    return (
      <Vazio
        icone={<Layers aria-hidden />}
        titulo="Nenhuma alteração em lote ainda"
        dica="Marque lotações na lista para mudar todas de uma vez."
      />
    )
  // A full result suggests there may be more, so the button shows when the count equals the limit.
  // With exactly 20 batches it shows once; the next read asks for 40, gets 20, and the button goes
  // away.
  return (
    <>
      <Cartao className="p-0!">
        <ul className="divide-y divide-slate-200">
          {lotes.map(lote => (
            <Lote key={lote.id} lote={lote} aoDesfazer={aoDesfazer} />
          ))}
        </ul>
      </Cartao>
      {lotes.length === quantos && (
        <Botao variante="secundario" className="self-center" onClick={() => setQuantos(quantos + POR_VEZ)}>
          Ver os mais antigos
        </Botao>
      )}
    </>
  )
}
