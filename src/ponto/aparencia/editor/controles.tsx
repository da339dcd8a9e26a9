/*
 * Form controls for the appearance editor: a choice among names, a slider, a colour picker and an
 * image upload. The first three hold no state; they show `valor` and hand each change to
 * `aoMudar`, so the parent must pass the new value back for it to appear. The upload works
 * differently: it reduces the picked file, sends it, and reports only the resulting address.
 */
import { Upload } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { reduzirImagem } from '@/data/aparelho/fotos'
import { enviarImagemDoRelogio } from '@/data/arquivos/envios'
import { juntarClasses } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAto } from '../../aparelhos/useAto'

const ComRotulo = ({ rotulo, children }: { rotulo: string; children: ReactNode }) => (
  <div className="flex max-w-full min-w-0 flex-col items-start gap-1">
    <span className="text-sm font-medium text-slate-700">{rotulo}</span>
    {children}
  </div>
)

interface PropsDoControle<V> {
  rotulo: string
  valor: V
  aoMudar: (valor: V) => void
}

export function Opcoes<V extends string>({ nomes, ...props }: PropsDoControle<V> & { nomes: Record<V, string> }) {
  // Options appear in the key order of `nomes`, so reordering that object reorders the buttons.
  const opcoes = (Object.keys(nomes) as V[]).map(valor => ({ valor, rotulo: nomes[valor] }))
  return (
    <ComRotulo rotulo={props.rotulo}>
      <Segmentos {...props} opcoes={opcoes} />
    </ComRotulo>
  )
}

/**
 * With no `min`, the browser starts the range at 0 and moves in steps of 5, so a `maximo` of 12
 * would stop at 10. The input yields text, hence the `Number` before `aoMudar`.
 */
export const Deslizante = ({ rotulo, valor, aoMudar, maximo }: PropsDoControle<number> & { maximo: number }) => (
  <CampoForm label={rotulo} className="w-64">
    <input
      type="range"
      max={maximo}
      step={5}
      value={valor}
      onChange={({ target }) => aoMudar(Number(target.value))}
      className="alvo w-full accent-marca-600"
    />
  </CampoForm>
)

interface PropsDaCor extends PropsDoControle<string> {
  sugeridas: readonly string[]
  atalho?: { nome: string; cor: string }
}

/**
 * A suggested colour is marked as chosen on exact text equality, so `#FFF` and `#ffffff` would
 * count as different. The colour also serves as the React key, so `sugeridas` must not repeat one.
 */
export const EscolhaDeCor = ({ rotulo, valor, aoMudar, sugeridas, atalho }: PropsDaCor) => (
  <ComRotulo rotulo={rotulo}>
    <fieldset aria-label={rotulo} className="flex min-w-0 flex-wrap items-center gap-2">
      <input
        type="color"
        aria-label="Escolher outra cor"
        value={valor}
        onChange={({ target }) => aoMudar(target.value)}
        className="alvo-quadrado cursor-pointer rounded-md border border-slate-300 bg-white p-1"
      />
      {sugeridas.map(cor => (
        <button
          key={cor}
          type="button"
          title={`Cor ${cor}`}
          aria-pressed={cor === valor}
          onClick={() => aoMudar(cor)}
          style={{ background: cor }}
          className={juntarClasses(
            'size-7 rounded-full border border-slate-300',
            cor === valor && 'ring-2 ring-marca-600 ring-offset-2',
          )}
        />
      ))}
      {atalho && (
        <Botao variante="fantasma" onClick={() => aoMudar(atalho.cor)}>
          {atalho.nome}
        </Botao>
      )}
    </fieldset>
  </ComRotulo>
)

const IMAGENS = {
  logo: { lado: 600, botao: 'Enviar um logo', feito: 'Logo enviado — confira na prévia e salve.' },
  fundo: { lado: 1_600, botao: 'Enviar uma foto', feito: 'Foto de fundo enviada — confira na prévia e salve.' },
}

interface PropsDoEnvio {
  de: keyof typeof IMAGENS
  modeloId: string
  aoEnviar: (endereco: string) => void
}

export function EnvioDeImagem({ de, modeloId, aoEnviar }: PropsDoEnvio) {
  const campo = useRef<HTMLInputElement>(null)
  const { ocupado, fazer } = useAto()
  const { lado, botao, feito } = IMAGENS[de]
  // `aoEnviar` runs last, so if the reduction or the upload rejects, the parent keeps the address
  // it had and the error goes up to `fazer`.
  async function enviar(arquivo: File) {
    const { blob } = await reduzirImagem(arquivo, lado, de === 'logo')
    aoEnviar(await enviarImagemDoRelogio(modeloId, blob))
  }
  return (
    <>
      <Botao
        variante="secundario"
        icone={<Upload aria-hidden size={16} />}
        disabled={ocupado}
        onClick={() => campo.current?.click()}
      >
        {ocupado ? 'Enviando…' : botao}
      </Botao>
      <input
        ref={campo}
        hidden
        type="file"
        accept="image/*"
        aria-label={botao}
        onChange={({ target }) => {
          const arquivo = target.files?.[0]
          // Clearing the field lets the same file be picked again, since the browser fires no
          // change event for an unchanged value. The file has to be taken out first, because
          // clearing also empties `files`.
          target.value = ''
          if (arquivo) void fazer(() => enviar(arquivo), feito, 'enviar a imagem')
        }}
      />
    </>
  )
}
