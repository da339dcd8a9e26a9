/*
 * Lists the credit notes of an invoice and lets one be cancelled with a reason. A click on a line
 * keeps its note in `aCancelar`, which opens the reason window; confirming sends the cancellation
 * to the server, and closing sets the state back to null. Nothing is removed from the list here:
 * the lines follow the `fatura` received from the parent.
 */
import { useState } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { faturaCancelada } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { Fatura, NotaDeCredito } from '../tipos'
import { acaoDaFatura } from './acaoDaFatura'
import { comoLista } from './leitura'
import { recusaDoMotivoDoCancelamento, rotuloDoMotivoDaNota } from './notaDeCredito'

/**
 * A cancelled note stays in the list, struck through, with who cancelled it, when and why.
 * `aoCancelar` is false when the invoice itself is cancelled, and then no line offers the button.
 */
function LinhaDaNota({ nota, aoCancelar }: { nota: NotaDeCredito; aoCancelar: false | (() => void) }) {
  const { cancelada } = nota
  const titulo = `Nº ${nota.seq} · ${formatarCentavos(nota.valorCentavos)} · ${mesBr(nota.competencia)}`
  return (
    <li className="flex items-start gap-3">
      <div className="min-w-0 flex-1 break-words">
        <p className="font-medium text-slate-900 tabular-nums">{cancelada ? <s>{titulo}</s> : titulo}</p>
        <p>
          {rotuloDoMotivoDaNota(nota.motivo)}: {nota.descricao}
        </p>
        <p className="text-xs">
          {nota.por}, em {diaBr(nota.em)}
          {cancelada && ` — cancelada por ${cancelada.por} em ${diaBr(cancelada.em)}: ${cancelada.motivo}`}
        </p>
      </div>
      {!cancelada && aoCancelar && (
        <Botao variante="escritorio" aria-label={`Cancelar a nota nº ${nota.seq}`} onClick={aoCancelar}>
          Cancelar
        </Botao>
      )}
    </li>
  )
}

export function NotasDeCreditoLancadas({ fatura }: { fatura: Fatura }) {
  // The whole note is kept, not only its id, because the window also shows its number and amount.
  // This hook has to stay above the early return below, since React needs the same hooks on each
  // render.
  const [aCancelar, setACancelar] = useState<NotaDeCredito | null>(null)
  const notas = comoLista(fatura.notasCredito)
  // Without notes the block disappears, title included.
  if (!notas.length) return null

  // Resolves to the server's text; the reason has first to pass recusaDoMotivoDoCancelamento in
  // the window.
  const cancelarNotaDeCreditoDaFatura = async (notaId: string, motivo: string) =>
    (await acaoDaFatura({ acao: 'cancelar-nota-de-credito', faturaId: fatura.id, notaId, motivo })).texto

  return (
    <BlocoDaJanela titulo="Notas desta fatura">
      <ul className="flex flex-col gap-3 text-sm text-slate-600">
        {notas.map(nota => (
          <LinhaDaNota key={nota.id} nota={nota} aoCancelar={!faturaCancelada(fatura) && (() => setACancelar(nota))} />
        ))}
      </ul>
      {aCancelar && (
        <JanelaDeMotivo
          aberto
          titulo={`Cancelar a nota de crédito nº ${aCancelar.seq}?`}
          resumo={<p>O cliente volta a dever {formatarCentavos(aCancelar.valorCentavos)}.</p>}
          rotulo="Motivo do cancelamento"
          botao="Cancelar a nota"
          conferir={recusaDoMotivoDoCancelamento}
          oQueSeFazia="o cancelamento da nota"
          fraseDoErro={mensagemDeErroDaFatura}
          aoFechar={() => setACancelar(null)}
          aoConfirmar={motivo => cancelarNotaDeCreditoDaFatura(aCancelar.id, motivo)}
        />
      )}
    </BlocoDaJanela>
  )
}
