/*
 * Shows the face registered for one provider, how strong that biometric is, and the buttons to
 * take, upload or remove the photo. The face and the person's presences are read by provider id;
 * the confidences recorded in the presences are reduced to a median distance, which is weighed
 * together with the number of samples. Capture happens in a modal loaded on demand and mounted
 * over the block, while removal goes through a confirmation and then a server action.
 */
import { onde } from '@nuvem/cliente/banco'
import { Camera, ImageUp } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { forcaDasAmostras, lerAmostras } from '@/data/rosto/faceAmostras'
import { juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { acaoDoPrestador } from './acaoDoPrestador'

/**
 * `lazy` expects a module with a default export, so the named component is wrapped in one. The
 * capture code is fetched only when the modal is first rendered.
 */
const FaceCaptureModal = lazy(async () => ({
  default: (await import('@/ponto/rosto/cadastro/FaceCaptureModal')).FaceCaptureModal,
}))

/**
 * The keys have to match the values of `forca` that `forcaDasAmostras` returns, because the mark
 * is looked up by that value.
 */
const MARCAS = { frágil: '⚠', reforçada: '✦', ok: '·' } as const
/**
 * Below this number of usable readings there is no median at all, so one or two odd nights do not
 * decide the strength.
 */
const LEITURAS_QUE_BASTAM = 3

/** A distância do meio, entre as vezes em que a porta reconheceu a pessoa; nula com poucas. */
export function medianaDaPorta(presencas: readonly Pick<PresencaDeEvento, 'confiancaFacial'>[]): number | null {
  // Confidence is turned into distance, so 0.75 becomes 0.25. Presences with no number, or with
  // zero or less, are dropped instead of counting as a distance of 1. The numeric comparator
  // matters, since the default sort compares as text.
  const distancias = presencas
    .flatMap(({ confiancaFacial: c }) => (typeof c === 'number' && c > 0 ? [1 - c] : []))
    .sort((a, b) => a - b)
  // With an even count this takes the upper of the two middle values, not their average: for 0.2,
  // 0.3, 0.4 and 0.5 the index is 2 and the result is 0.4.
  return distancias.length < LEITURAS_QUE_BASTAM ? null : distancias[Math.floor(distancias.length / 2)]!
}

/** O rosto que a porta usa, dentro do formulário: a câmera abre por cima, e o que se digitou continua lá. */
export function BlocoDoRostoNaFicha({ prestador }: { prestador: Prestador }) {
  const { id, nome } = prestador
  // Only the state of this reading holds back the block. The presences merely refine the strength,
  // so the face is shown without waiting for them.
  const { data: rostos, ...dosRostos } = useCollection('biometria_eventos', onde('funcionarioId', '==', id))
  const { data: presencas } = useCollection('eventos_presencas', onde('prestadorId', '==', id))
  // One value answers two questions: null keeps the modal unmounted, and otherwise it says whether
  // the modal starts from the gallery or the camera.
  const [capturando, setCapturando] = useState<'camera' | 'galeria' | null>(null)
  const { gravar, gravando } = useGravacao()
  const rosto = rostos.find(({ ativo }) => ativo)
  // With `||`, an empty `fotoUrl` on the face also falls back to the photo on the provider's own
  // record.
  const foto = rosto?.fotoUrl || prestador.fotoUrl
  // The 1 stands for the face itself, added to its extra samples: two extras give 3. With no
  // active face this stays undefined and the strength line is not drawn.
  const forca = rosto && forcaDasAmostras(1 + lerAmostras(rosto.amostras).length, medianaDaPorta(presencas))

  async function remover() {
    const sim = await pedirConfirmacao({
      titulo: `Remover a foto de ${nome}?`,
      tom: 'atencao',
      mensagem: 'Some só o retrato: a porta continua a reconhecer o rosto.',
      confirmar: 'Remover a foto',
      cancelar: 'Manter',
    })
    // Nothing is sent unless the question is confirmed. The text returned inside `gravar` is the
    // message for a removal that worked.
    if (sim)
      await gravar(async () => {
        await acaoDoPrestador({ acao: 'removerFoto', prestadorId: id })
        return 'Foto removida.'
      }, 'remover a foto')
  }

  return (
    <AguardarLeitura leitura={estadoDasLeituras(dosRostos)} oQue="o rosto">
      <div className="flex flex-wrap items-start gap-4 text-sm">
        <div
          className={juntarClasses(
            'grid size-24 shrink-0 place-items-center overflow-hidden rounded-lg border-2 bg-slate-50 text-slate-500',
            rosto ? 'border-emerald-500' : 'border-slate-300',
          )}
        >
          {foto ? <img src={foto} alt={`Retrato de ${nome}`} className="size-full object-cover" /> : 'sem foto'}
        </div>
        <div className="min-w-0 flex-1 basis-64">
          <p className={juntarClasses('font-medium', rosto ? 'text-emerald-800' : 'text-red-800')}>
            {rosto ? '✓ Rosto cadastrado' : '✕ Sem rosto — não consegue fazer check-in'}
          </p>
          <p className="text-slate-600">
            A foto vira o crachá facial: é ela que o quiosque compara na porta do evento.
          </p>
          {forca && (
            <p className={juntarClasses('mt-1', forca.forca === 'frágil' ? 'text-amber-800' : 'text-slate-600')}>
              {MARCAS[forca.forca]} Biometria {forca.forca}: {forca.recado}
            </p>
          )}
          <div className="mt-2 flex flex-wrap gap-2">
            <Botao
              variante="escritorio"
              icone={<Camera aria-hidden size={16} />}
              onClick={() => setCapturando('camera')}
            >
              Tirar foto agora
            </Botao>
            <Botao
              variante="escritorio"
              icone={<ImageUp aria-hidden size={16} />}
              onClick={() => setCapturando('galeria')}
            >
              Adicionar foto (galeria)
            </Botao>
            {foto && (
              <Botao variante="escritorio" disabled={gravando} onClick={() => void remover()}>
                {gravando ? 'removendo…' : 'Remover a foto'}
              </Botao>
            )}
          </div>
        </div>
        {capturando && (
          <Suspense>
            <FaceCaptureModal
              colecao="biometria_eventos"
              pessoaId={id}
              nome={nome || 'Prestador'}
              foto={prestador.fotoUrl}
              daGaleria={capturando === 'galeria'}
              aoConcluir={() => setCapturando(null)}
              aoFechar={() => setCapturando(null)}
            />
          </Suspense>
        )}
      </div>
    </AguardarLeitura>
  )
}
