/*
 * Sets how many seconds pass between two positions sent by the field app. Suggested buttons,
 * slider and number box all write to the same text draft, and the number derived from that text
 * drives the highlighted button, the slider, the description and the value saved. The draft covers
 * the stored interval until it is discarded or a save succeeds.
 */
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import {
  descricaoDoIntervalo,
  INTERVALO_PADRAO,
  lerIntervalo,
  MAIOR_INTERVALO,
  MENOR_INTERVALO,
} from './intervaloDaPosicao'
import type { PropsDaParte } from './propsDaParte'
import { useGravarParametros } from './useGravarParametros'

/**
 * Shortcuts in seconds; the one equal to INTERVALO_PADRAO also gets the "padrão" mark.
 */
const SUGERIDOS = [10, 20, 30, 60]
/**
 * Shared by the slider and the number box so both offer the same range. In a number box, min and
 * max do not stop someone from typing a value outside them.
 */
const LIMITES = { min: MENOR_INTERVALO, max: MAIOR_INTERVALO, step: 1 }

export function IntervaloDoGps({ parametros: { config, carregadoDoBanco, erro }, podeGravar }: PropsDaParte) {
  // Kept as text, not as a number, so that a half-typed or emptied box stays as the person left
  // it. Null means there is no edit.
  const [digitado, setDigitado] = useState<string | null>(null)
  const { salvando, gravar } = useGravarParametros({ config, carregadoDoBanco })
  // Turned into a string because it is compared with the text of the box. With 30 stored, pressing
  // 30s makes the draft '30', equal to this, and the save bar sees no change.
  const guardado = String(config.intervaloRastreioSeg)
  const texto = digitado ?? guardado
  // The box shows texto, while everything else uses this reading of it, so what the description
  // announces is the same number that gets saved.
  const segundos = lerIntervalo(texto)
  const descricao = descricaoDoIntervalo(segundos)

  // Writes the interpreted number, not the typed text, and quotes that same number in the success
  // message.
  async function salvarIntervalo() {
    const gravou = await gravar(
      { intervaloRastreioSeg: segundos },
      {
        carregando: 'Os parâmetros ainda estão carregando — nada foi gravado.',
        gravou: `Intervalo salvo: a posição passa a ser enviada a cada ${segundos}s (vale na próxima rota/ronda iniciada).`,
        falhou: 'Não consegui salvar o intervalo — nada mudou. Tente de novo.',
      },
    )
    // Dropping the draft hands the display back to config. After a failed write it is kept for
    // another try.
    if (gravou) setDigitado(null)
  }

  return (
    <SecaoDaPagina className="max-w-3xl">
      <CabecalhoDoCartao apoio="De quanto em quanto tempo o app de campo envia a posição para o mapa ao vivo (rotas e rondas). Menor = mais tempo real, mas mais bateria e dados no celular.">
        GPS dos aparelhos
      </CabecalhoDoCartao>
      {!carregadoDoBanco && !erro && <Esqueleto linhas={3} altura="h-10" />}
      {carregadoDoBanco && (
        <>
          <fieldset disabled={!podeGravar} className="mb-5 flex flex-col gap-4">
            <legend className="sr-only">Intervalo entre duas posições</legend>
            <div className="flex flex-wrap gap-2">
              {SUGERIDOS.map(n => (
                <button
                  key={n}
                  type="button"
                  aria-pressed={segundos === n}
                  onClick={() => setDigitado(String(n))}
                  className={juntarClasses(
                    'alvo rounded-md border px-3 text-sm font-medium tabular-nums transition-colors disabled:opacity-50',
                    segundos === n
                      ? 'border-marca-600 bg-marca-50 text-marca-800'
                      : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
                  )}
                >
                  {n}s{n === INTERVALO_PADRAO && ' · padrão'}
                </button>
              ))}
            </div>
            <div className="flex items-center gap-4">
              <input
                type="range"
                aria-label="Intervalo em segundos"
                {...LIMITES}
                value={segundos}
                onChange={evento => setDigitado(evento.target.value)}
                className="alvo min-w-0 flex-1 accent-marca-600"
              />
              <div className="flex items-center gap-2 text-sm text-slate-600">
                <CampoTexto
                  aria-label="Segundos entre duas posições"
                  type="number"
                  inputMode="numeric"
                  {...LIMITES}
                  value={texto}
                  aoMudar={setDigitado}
                  className="w-20 text-right tabular-nums"
                />
                seg
              </div>
            </div>
            <div className={juntarClasses('rounded-md border px-4 py-3 text-sm', descricao.cor)}>
              <p className="font-semibold tabular-nums">
                {segundos}s — {descricao.titulo}
              </p>
              <p className="mt-0.5">{descricao.texto}</p>
            </div>
          </fieldset>
          <BarraDeSalvar
            rotulo="Salvar intervalo"
            mudou={texto !== guardado}
            salvando={salvando}
            podeGravar={podeGravar}
            aoSalvar={salvarIntervalo}
            aoDescartar={() => setDigitado(null)}
          />
        </>
      )}
    </SecaoDaPagina>
  )
}
