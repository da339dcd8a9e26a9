/*
 * Edits how the cars are painted on screen, with a preview that follows each change before it is
 * saved. The stored identity becomes a draft; the selectors, sliders and logo file all change that
 * draft, and the drawing reads directly from it. A logo sent by the user is prepared first and
 * enters the draft as an image, so nothing is stored until the card is saved. Fields that make no
 * sense for the chosen kind of logo are hidden, but their values remain in the draft.
 */
import { useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { DesenhoDoVeiculo } from '../desenho/ilustracao/DesenhoDoVeiculo'
import { FAIXAS_DA_PINTURA, lerIdentidadeDaFrota, TAMANHO_DA_LOGO } from '../desenho/ilustracao/identidade'
import { useMarcaDaFrota } from '../desenho/ilustracao/useMarcaDaFrota'
import { lerVeiculo } from '../regras/veiculo'
import type { Veiculo } from '../tipos'
import { CartaoDeAjuste } from './CartaoDeAjuste'
import { prepararLogo } from './prepararLogo'
import { useGravarAjuste } from './useGravarAjuste'

/**
 * The keys are the values kept in form.logo and tested below; the texts are only what the selector
 * shows.
 */
const LOGOS = { empresa: 'A da empresa do carro', propria: 'Uma só da frota', nenhuma: 'Sem logo' } as const

interface PropsDoDeslizante {
  rotulo: string
  valor: number
  de: number
  ate: number
  aoMudar: (valor: number) => void
}

/**
 * The browser hands over the value as text, hence the conversion. The position sliders work in
 * whole percentages over a stored fraction: 0.37 appears as 37, and dragging to 40 stores 0.4.
 */
const Deslizante = ({ rotulo, valor, de, ate, aoMudar }: PropsDoDeslizante) => (
  <CampoForm label={rotulo}>
    <input
      type="range"
      min={de}
      max={ate}
      value={valor}
      onChange={({ target }) => aoMudar(Number(target.value))}
      className="w-full accent-marca-600"
    />
  </CampoForm>
)

/**
 * With no active car to show, an empty vehicle passed through the reader supplies the defaults the
 * drawing needs. The default applies to undefined, not to null.
 */
export function CartaoDaPintura({ exemplo = lerVeiculo(null, '') }: { exemplo?: Veiculo }) {
  const notificar = useToast()
  const { data: config } = useDoc('config', 'frota')
  const marca = useMarcaDaFrota()
  const { salvar, gravando } = useGravarAjuste()
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(lerIdentidadeDaFrota(config))
  // Kept outside the draft because it is not a setting: it is read when a file arrives, and
  // changing it afterwards neither alters the image already prepared nor marks the card as
  // changed.
  const [semBranco, setSemBranco] = useState(true)

  async function receberLogo(arquivo: File | undefined) {
    // Closing the file picker without choosing gives no file, and the current logo stays.
    if (!arquivo) return
    try {
      // Kind and image change together, and only once the image is ready. If the preparation
      // fails, the draft keeps the previous logo and the error's message is shown.
      mudar({ logo: 'propria', logoPropria: await prepararLogo(arquivo, semBranco) })
    } catch (erro) {
      notificar((erro as Error).message, 'error')
    }
  }
  // Shows the draft's choice instead of the saved one: the image just sent, nothing for 'nenhuma',
  // or the logo of the car's company.
  const logoDoExemplo = (empresaId: string) =>
    form.logo === 'propria' ? form.logoPropria : form.logo === 'nenhuma' ? '' : marca.logoPara(empresaId)

  return (
    <CartaoDeAjuste
      titulo="Pintura dos carros"
      apoio="Como os carros aparecem nas telas: a logo e a faixa, sobre a cor de cada um."
      mudou={alterado}
      salvando={gravando}
      aoDescartar={descartar}
      aoSalvar={async () => {
        // Both versions are wrapped in 'identidade', so the painting is saved under its own key in
        // the fleet settings.
        if (await salvar({ identidade: aoAbrir }, { identidade: form }, 'Pintura dos carros salva.')) descartar()
      }}
    >
      <DesenhoDoVeiculo
        veiculo={exemplo}
        marca={{ identidade: form, logoPara: logoDoExemplo }}
        className="w-full max-w-md"
      />
      <GradeDoFormulario>
        <CampoForm label="Logo">
          <Selecao value={form.logo} opcoes={LOGOS} aoEscolher={logo => mudar({ logo })} />
        </CampoForm>
        <CampoForm label="Faixa">
          <Selecao value={form.faixa} opcoes={FAIXAS_DA_PINTURA} aoEscolher={faixa => mudar({ faixa })} />
        </CampoForm>
      </GradeDoFormulario>
      {form.logo === 'propria' && (
        <CampoForm label="Imagem da logo" hint="PNG, JPG ou WEBP, de até 10 MB.">
          <input
            type="file"
            accept="image/png,image/jpeg,image/webp"
            onChange={({ target }) => {
              void receberLogo(target.files?.[0])
              // Cleared after the file has been taken, so that choosing the same file again still
              // fires the change event, for instance to redo it with the white background kept.
              target.value = ''
            }}
            className="campo"
          />
        </CampoForm>
      )}
      {form.logo === 'propria' && (
        <LinhaDeMarcar checked={semBranco} aoMudar={setSemBranco}>
          Tirar o fundo branco
        </LinhaDeMarcar>
      )}
      {form.logo !== 'nenhuma' && (
        <>
          <GradeDoFormulario>
            <Deslizante
              rotulo="Tamanho"
              valor={form.tamanho}
              de={TAMANHO_DA_LOGO.minimo}
              ate={TAMANHO_DA_LOGO.maximo}
              aoMudar={tamanho => mudar({ tamanho })}
            />
            <Deslizante
              rotulo="Da traseira à frente"
              valor={Math.round(form.posX * 100)}
              de={0}
              ate={100}
              aoMudar={x => mudar({ posX: x / 100 })}
            />
            <Deslizante
              rotulo="Do alto ao chão"
              valor={Math.round(form.posY * 100)}
              de={0}
              ate={100}
              aoMudar={y => mudar({ posY: y / 100 })}
            />
          </GradeDoFormulario>
          <LinhaDeMarcar checked={form.logoClaraNoEscuro} aoMudar={logoClaraNoEscuro => mudar({ logoClaraNoEscuro })}>
            Clarear a logo nos carros escuros
          </LinhaDeMarcar>
        </>
      )}
    </CartaoDeAjuste>
  )
}
