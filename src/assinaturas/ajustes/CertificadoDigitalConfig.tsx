/*
 * Lets the user turn the ways of signing with a digital certificate on and off. The stored
 * document passes through metodosDigitais into a draft, the checkboxes change only that draft, and
 * salvar writes it and then drops it. The same draft state feeds the save bar and the question
 * asked on leaving.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useDoc } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { DOCUMENTO_DOS_METODOS, type MetodosDigitais, metodosDigitais } from './metodosDigitais'

/**
 * chave is the field of the draft that the checkbox reads and writes, so an option needs nothing
 * else to be saved.
 */
interface Opcao {
  chave: keyof MetodosDigitais
  titulo: string
  ajuda: string
  /** Só conta com esta outra ligada. */
  de?: keyof MetodosDigitais
}

/**
 * An option with de comes right after the one it depends on, because the screen only indents it
 * and does not group them.
 */
const OPCOES: readonly Opcao[] = [
  {
    chave: 'certificado',
    titulo: 'Assinar com certificado digital',
    ajuda: 'Quem envia pode pedir que a pessoa assine com o certificado dela; o sistema confere o CPF.',
  },
  {
    chave: 'arquivo',
    de: 'certificado',
    titulo: 'Arquivo A1, no navegador',
    ajuda: 'O certificado e a senha não saem do aparelho de quem assina.',
  },
  {
    chave: 'nuvem',
    de: 'certificado',
    titulo: 'Certificado em nuvem',
    ajuda: 'Aparece quando a plataforma tem algum provedor configurado.',
  },
  {
    chave: 'govbr',
    titulo: 'Assinar pela conta do governo',
    ajuda: 'A pessoa baixa o documento, assina no portal do governo e devolve o arquivo assinado.',
  },
]

/** Com que certificados se pode assinar neste ambiente. */
export function CertificadoDigitalConfig() {
  const { data, carregando, erro } = useDoc('config', DOCUMENTO_DOS_METODOS)
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(metodosDigitais(data))
  const { gravar, gravando } = useGravacao()
  usePerguntaAoSair({ alterada: alterado, salvando: gravando })

  // Sends both the values from when the draft was opened and the current ones, so gravarEdicao has
  // the two sides of the edit. `criar` is there for the first save, when the document may not
  // exist yet.
  async function salvar() {
    const salvou = await gravar(async () => {
      await gravarEdicao('config', DOCUMENTO_DOS_METODOS, aoAbrir, form, { criar: true })
      return 'Formas de assinar salvas.'
    }, 'salvar as formas de assinar')
    // Only after a successful save: on failure the draft stays, and the user can try again without
    // marking everything anew.
    if (salvou) descartar()
  }

  // These returns come after all the hooks, which React needs to be called in the same order on
  // each render.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as formas de assinar')} />
  if (carregando) return <Esqueleto linhas={3} altura="h-14" />
  // Turning off 'certificado' disables 'arquivo' and 'nuvem' but does not change their values:
  // they stay in the draft, are saved as they were, and show again when it is turned back on.
  return (
    <SecaoDaPagina className="flex flex-col gap-5">
      <div>
        {OPCOES.map(({ chave, titulo, ajuda, de }) => (
          <LinhaDeMarcar
            key={chave}
            className={de && 'ml-6'}
            checked={form[chave]}
            disabled={!!de && !form[de]}
            detalhe={ajuda}
            aoMudar={ligado => mudar({ [chave]: ligado })}
          >
            {titulo}
          </LinhaDeMarcar>
        ))}
      </div>
      <BarraDeSalvar
        rotulo="Salvar"
        mudou={alterado}
        salvando={gravando}
        podeGravar
        aoSalvar={() => void salvar()}
        aoDescartar={descartar}
      />
    </SecaoDaPagina>
  )
}
