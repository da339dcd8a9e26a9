/*
 * Offers a fixed set of ready-made pictures in a floating panel and hands the chosen one on as the
 * id of a stored image. Pressing a picture downloads it from the app's own static folder, uploads
 * it like a user's file and only then calls aoEscolher. The whole trip runs inside gravar, whose
 * gravando flag disables the pictures meanwhile, so a second press cannot start another upload.
 */
import { Images } from 'lucide-react'
import { useRef, useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { enviarImagemDoEstudio } from '../../apresentacao/imagensGuardadas'
import { PainelFlutuante } from './PainelFlutuante'

const PASTA = '/estudio/prontos'

const PRONTAS: readonly { arquivo: string; nome: string }[] = [
  { arquivo: 'telas/ponto.jpg', nome: 'O ponto do dia' },
  { arquivo: 'telas/rondas.jpg', nome: 'As rondas' },
  { arquivo: 'telas/mapa.jpg', nome: 'Uma ronda no mapa' },
]

const frase = (erro: unknown) => `Não consegui usar a imagem: ${motivoDoErro(erro)}.`

/** Um slide só mostra o que está guardado no ambiente: a imagem pronta entra nele como se fosse enviada. */
async function guardarPronta({ arquivo, nome }: (typeof PRONTAS)[number]): Promise<string> {
  // fetch resolves even on a 404, so without the ok test an error page would be uploaded as if it
  // were the picture.
  const resposta = await fetch(`${PASTA}/${arquivo}`)
  if (!resposta.ok) throw new Error('ela não chegou')
  // The caption becomes the file name, without an extension, so the type has to be given
  // explicitly.
  return enviarImagemDoEstudio(new File([await resposta.blob()], nome, { type: 'image/jpeg' }))
}

/** Telas do sistema, para quem mostra ao cliente como o serviço se acompanha. */
export function ImagensProntas({ aoEscolher }: { aoEscolher: (id: string) => void }) {
  // The panel uses this button both as its anchor and as the place where focus returns after
  // Escape.
  const botao = useRef<HTMLButtonElement>(null)
  const [aberto, setAberto] = useState(false)
  const { gravar, gravando } = useGravacao({ frase })
  async function usar(pronta: (typeof PRONTAS)[number]) {
    // If the download or the upload fails, aoEscolher is not reached. The panel closes only on a
    // truthy result from gravar.
    const guardada = await gravar(async () => {
      aoEscolher(await guardarPronta(pronta))
      return ''
    })
    if (guardada) setAberto(false)
  }
  return (
    <>
      <Botao
        ref={botao}
        variante="escritorio"
        icone={<Images aria-hidden size={14} />}
        aria-expanded={aberto}
        onClick={() => setAberto(!aberto)}
      >
        Imagens prontas
      </Botao>
      <PainelFlutuante ancora={botao} aberto={aberto} aoFechar={() => setAberto(false)} titulo="Imagens prontas">
        <div className="grid grid-cols-2 gap-2">
          {PRONTAS.map(pronta => (
            <button
              key={pronta.arquivo}
              type="button"
              disabled={gravando}
              onClick={() => void usar(pronta)}
              className="overflow-hidden rounded-md border border-slate-300 text-left hover:border-marca-600 disabled:opacity-50"
            >
              <img
                src={`${PASTA}/${pronta.arquivo}`}
                alt=""
                loading="lazy"
                className="aspect-video w-full object-cover"
              />
              <span className="block px-2 py-1 text-xs text-slate-700">{pronta.nome}</span>
            </button>
          ))}
        </div>
      </PainelFlutuante>
    </>
  )
}
