/*
 * Edits one part of the car: its condition, the kinds of damage, a note and photos. It keeps no
 * answers of its own; each action goes to the caller through a callback, and the new values come
 * back as props. What the previous inspection found is shown only for comparison and is not copied
 * into the current answer.
 */
import { X } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { PARTES_DO_VEICULO, type ParteId, TIPOS_DE_AVARIA } from '../regras/partesDoVeiculo'
import type { ParteDaVistoria } from '../tipos'

/**
 * The photo button is disabled once the part has this many: with 11 one more fits, with 12 none
 * until one is removed.
 */
const MAXIMO_DE_FOTOS = 12

interface Props {
  parteId: ParteId
  parte: ParteDaVistoria | undefined
  /** A avaria que o carro já tinha. */
  anterior: ParteDaVistoria | undefined
  /**
   * Receives only the fields that changed, so the caller has to merge them into the rest of the
   * part.
   */
  aoMudar: (mudanca: Partial<ParteDaVistoria>) => void
  aoFotografar: (arquivo: File) => void
  aoTirarFoto: (caminho: string) => void
  aoFechar: () => void
}

export function ParteEscolhida({ parteId, parte, anterior, aoMudar, aoFotografar, aoTirarFoto, aoFechar }: Props) {
  const { nome, avarias } = PARTES_DO_VEICULO[parteId]
  const caixa = useRef<HTMLDivElement>(null)
  // Quem a escolheu na lista está mais abaixo.
  useEffect(() => {
    // With 'nearest' the page doesn't move if the panel is already in view. The effect depends on
    // the part alone, so marking damage or typing a note doesn't scroll.
    if (parteId) caixa.current?.scrollIntoView({ block: 'nearest' })
  }, [parteId])
  // A part not yet examined is undefined, and the empty lists let the code below treat it like one
  // with nothing marked.
  const marcadas = parte?.avarias ?? []
  const fotosDaParte = parte?.fotos ?? []
  // Toggles one kind of damage and sends the whole new list, without changing the one in the
  // props. With ['a', 'b'] marked, 'b' sends ['a'] and 'c' sends ['a', 'b', 'c'].
  const trocar = (avaria: string) =>
    aoMudar({
      avarias: marcadas.includes(avaria) ? marcadas.filter(outra => outra !== avaria) : [...marcadas, avaria],
    })

  // Photos are offered unless the part is 'ok', so one can be taken before the condition is
  // chosen. Choosing 'ok' hides damage, note and photos but sends only the condition, without
  // clearing the others. An earlier damage with no kinds listed reads simply as 'avaria'.
  return (
    <section
      ref={caixa}
      aria-label={nome}
      className="flex scroll-my-4 flex-col gap-3 rounded-lg border border-marca-300 bg-marca-50/50 p-3"
    >
      <div className="flex items-center justify-between gap-2">
        <h5 className="font-semibold text-slate-900">{nome}</h5>
        <BotaoIcone title="Fechar a parte" onClick={aoFechar}>
          <X aria-hidden size={16} />
        </BotaoIcone>
      </div>
      {anterior?.situacao === 'avaria' && (
        <p className="text-sm text-amber-900">
          Já tinha na vistoria anterior:{' '}
          {anterior.avarias.map(id => TIPOS_DE_AVARIA[id as keyof typeof TIPOS_DE_AVARIA]).join(', ') || 'avaria'}.
        </p>
      )}
      <Segmentos
        rotulo={`Como está: ${nome}`}
        valor={parte?.situacao ?? ''}
        opcoes={{ ok: 'Sem avaria', avaria: 'Com avaria' }}
        aoMudar={situacao => situacao && aoMudar({ situacao })}
      />
      {parte?.situacao === 'avaria' && (
        <>
          <fieldset className="flex flex-wrap gap-2">
            <legend className="mb-1 text-sm font-medium text-slate-700">O que há</legend>
            {avarias.map(id => (
              <button
                key={id}
                type="button"
                aria-pressed={marcadas.includes(id)}
                onClick={() => trocar(id)}
                className="alvo rounded-full border border-slate-300 bg-white px-3 text-sm text-slate-700 aria-pressed:border-red-600 aria-pressed:bg-red-50 aria-pressed:font-medium aria-pressed:text-red-800"
              >
                {TIPOS_DE_AVARIA[id]}
              </button>
            ))}
          </fieldset>
          <CaixaDeTexto
            rows={2}
            maxLength={500}
            aria-label={`Observação sobre: ${nome}`}
            placeholder="Observação (opcional)"
            value={parte.observacao}
            aoMudar={observacao => aoMudar({ observacao })}
          />
        </>
      )}
      {parte?.situacao !== 'ok' && (
        <div className="flex flex-wrap items-center gap-2">
          {fotosDaParte.map((caminho, i) => (
            <div key={caminho} className="relative">
              <FotoGuardada
                caminho={caminho}
                alt={`Foto ${i + 1} de ${nome}`}
                className="size-20 border border-slate-200"
              />
              <BotaoIcone
                title={`Tirar a foto ${i + 1}`}
                className="absolute top-0 right-0 bg-white/90"
                onClick={() => aoTirarFoto(caminho)}
              >
                <X aria-hidden size={14} />
              </BotaoIcone>
            </div>
          ))}
          <BotaoDeFoto disabled={fotosDaParte.length >= MAXIMO_DE_FOTOS} aoEscolher={aoFotografar}>
            Fotografar a avaria
          </BotaoDeFoto>
        </div>
      )}
    </section>
  )
}
