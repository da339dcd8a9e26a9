/*
 * Shows the points of a volta in order, each with its state, and offers the photo button where one
 * is owed. The order and the passage of each point come from pontosDaFita; the state line is put
 * together by comoEsta from the passage or, while there is none, from the current position. It
 * keeps no state of its own and hands the chosen point back through aoFotografar.
 */
import { Camera } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { distanciaEmMetros, type Posicao } from '@/data/mapa/posicao'
import { formatarDistancia } from '@/data/mapa/rastro'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { pontosDaFita } from '../acompanhar/FitaDePontos'
import type { PassagemRonda, PontoDeRonda } from '../tipos'
import { aceitaGps } from './confirmarPonto'

const VIA = { nfc: 'etiqueta', qr: 'QR' }

function comoEsta(ponto: PontoDeRonda, passagem: PassagemRonda | undefined, posicao: Posicao | null): string {
  // A passage by position carries no via, so it shows only the time, plus "com foto" if there is
  // one; filter drops what is missing.
  if (passagem)
    return [
      `Confirmado às ${horaDoInstante(passagem.em)}`,
      passagem.via && VIA[passagem.via],
      passagem.fotoId && 'com foto',
    ]
      .filter(Boolean)
      .join(' · ')
  const onde = posicao ? `a ${formatarDistancia(distanciaEmMetros(ponto, posicao))}` : 'Aguardando o GPS…'
  // Where GPS is not accepted, being near confirms nothing, so the line also says what to use: "a
  // 40 m · QR", for instance.
  return aceitaGps(ponto) ? onde : `${onde} · ${ponto.confirmacao === 'nfc' ? 'etiqueta' : 'QR'}`
}

interface Props {
  pontos: readonly PontoDeRonda[]
  passagens: readonly PassagemRonda[]
  /** Os confirmados que ainda devem a foto. */
  semFoto: readonly PontoDeRonda[]
  posicao: Posicao | null
  aoFotografar: (ponto: PontoDeRonda) => void
}

export function PontosDaVolta({ pontos, passagens, semFoto, posicao, aoFotografar }: Props) {
  const porId = mapaPorId(pontos)
  const itens = pontosDaFita(pontos, passagens)
  // The first without a passage, even if later ones are done. Undefined when all are confirmed,
  // and then no line is highlighted.
  const proximo = itens.find(({ passagem }) => !passagem)?.ponto.id
  return (
    <ol aria-label="Pontos da ronda" className="cartao flex flex-col divide-y divide-slate-200 p-0">
      {itens.map(({ ponto: { id, nome, ordem }, passagem }) => {
        // The distance and the photo need the full point, looked up by id. The assertion holds as
        // long as pontosDaFita returns only ids found in pontos.
        const ponto = porId.get(id)!
        return (
          <li key={id} className="flex flex-wrap items-center gap-3 px-4 py-3">
            <span
              className={juntarClasses(
                'grid size-8 shrink-0 place-items-center rounded-full border-2 text-sm font-semibold tabular-nums',
                passagem ? 'border-emerald-700 bg-emerald-700 text-white' : 'border-slate-300 text-slate-700',
                id === proximo && 'border-marca-600 text-marca-700',
              )}
            >
              {ordem}
            </span>
            <span className="min-w-0 flex-1 basis-40">
              <span className="block font-medium text-slate-900">{nome}</span>
              <span className="block text-sm text-slate-600">{comoEsta(ponto, passagem, posicao)}</span>
            </span>
            {id === proximo && <Selo tom="info">Próximo</Selo>}
            {semFoto.some(devedor => devedor.id === id) && (
              <Botao
                variante="secundario"
                className="min-h-12"
                icone={<Camera aria-hidden size={18} />}
                onClick={() => aoFotografar(ponto)}
              >
                Tirar a foto
              </Botao>
            )}
          </li>
        )
      })}
    </ol>
  )
}
