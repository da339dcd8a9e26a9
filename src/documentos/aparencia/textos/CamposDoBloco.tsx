/*
 * Renders the form for one free block of a paper, with the inputs picked by the block's kind. Each
 * change builds a whole new block by spreading the current one and hands it to aoMudar, so no
 * draft is kept here. A chosen picture or a saved signature brings image data with it, so those
 * two first pass a check of the summed image size of the paper's blocks. A refused one ends in an
 * error notice and the block stays as it was.
 */
import { useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import type { BlocoLivre, ESTILOS_DO_TEXTO } from '@/data/papel/corpo'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Deslizante, Escolha, Numero } from '../../editor/controles'
import type { AssinaturaSalva } from '../faixa/novosElementos'
import { cabemNoPapel, comAssinatura, imagemDoBloco } from './blocosLivres'

/**
 * Keyed by the styles the paper itself declares, so a style added there without a label here fails
 * type checking.
 */
const ESTILOS: Readonly<Record<keyof typeof ESTILOS_DO_TEXTO, string>> = {
  normal: 'Normal',
  destaque: 'Destaque',
  titulo: 'Título',
}
const LADOS = { esquerda: 'Esquerda', centro: 'Centro', direita: 'Direita' }
const NAO_CABE = 'As imagens deste papel já tomam o espaço todo — tire uma antes de pôr outra.'

interface Props {
  /**
   * A page break has nothing to edit. ItemDoCorpo leaves this form out for that kind, and the
   * switch below needs no case for it.
   */
  bloco: Exclude<BlocoLivre, { tipo: 'quebra' }>
  aoMudar: (bloco: BlocoLivre) => void
  /** Todos os do papel: as imagens deles dividem um espaço só. */
  blocos: readonly BlocoLivre[]
  assinaturas: readonly AssinaturaSalva[]
}

export function CamposDoBloco({ bloco, aoMudar, blocos, assinaturas }: Props) {
  const notify = useToast()
  const seletor = useRef<HTMLInputElement>(null)

  // Weighs the list as it would be after the change, with novo standing in for the block of the
  // same id, so the old image is not counted along with its replacement. A block whose id is
  // missing from blocos would add nothing to the sum.
  function trocarSeCouber(novo: BlocoLivre) {
    if (cabemNoPapel(blocos.map(outro => (outro.id === novo.id ? novo : outro)))) aoMudar(novo)
    else notify(NAO_CABE, 'error')
  }
  async function enviar(arquivo: File) {
    // Narrows the union so that dataUrl can be set on the spread; the file picker is rendered just
    // for image blocks.
    if (bloco.tipo !== 'imagem') return
    try {
      trocarSeCouber({ ...bloco, dataUrl: await imagemDoBloco(arquivo) })
    } catch (erro) {
      // The messages thrown by imagemDoBloco are already written for the user and are shown as
      // they are; the fixed sentence covers an error with an empty message.
      notify((erro as Error).message || 'Não consegui usar esta imagem.', 'error')
    }
  }

  switch (bloco.tipo) {
    case 'texto':
      return (
        <>
          <CampoForm label="Texto do bloco">
            <CaixaDeTexto maxLength={2000} value={bloco.texto} aoMudar={texto => aoMudar({ ...bloco, texto })} />
          </CampoForm>
          <div className="flex flex-wrap gap-4">
            <Escolha
              rotulo="Estilo"
              opcoes={ESTILOS}
              valor={bloco.estilo}
              aoMudar={estilo => aoMudar({ ...bloco, estilo })}
            />
            <Escolha
              rotulo="Alinhamento"
              opcoes={LADOS}
              valor={bloco.alinhamento}
              aoMudar={alinhamento => aoMudar({ ...bloco, alinhamento })}
            />
          </div>
        </>
      )
    case 'imagem':
      return (
        <>
          {bloco.dataUrl && <img src={bloco.dataUrl} alt="" className="max-h-32 self-start object-contain" />}
          <Botao variante="secundario" className="self-start" onClick={() => seletor.current?.click()}>
            {bloco.dataUrl ? 'Trocar a imagem' : 'Escolher a imagem'}
          </Botao>
          {!bloco.dataUrl && <p className="text-sm text-slate-600">Sem imagem, o bloco não é guardado.</p>}
          <SeletorDeArquivo
            ref={seletor}
            accept="image/*"
            aria-label="Imagem do bloco"
            aoEscolher={([arquivo]) => void enviar(arquivo)}
          />
          <Deslizante
            rotulo="Largura"
            sufixo="%"
            passo={5}
            minimo={10}
            maximo={100}
            valor={bloco.larguraPct}
            aoMudar={larguraPct => aoMudar({ ...bloco, larguraPct })}
          />
          <Escolha
            rotulo="Alinhamento"
            opcoes={LADOS}
            valor={bloco.alinhamento}
            aoMudar={alinhamento => aoMudar({ ...bloco, alinhamento })}
          />
          <CampoForm label="Legenda">
            <CampoTexto
              maxLength={160}
              value={bloco.legenda ?? ''}
              aoMudar={legenda => aoMudar({ ...bloco, legenda })}
            />
          </CampoForm>
        </>
      )
    case 'assinatura':
      return (
        <>
          {assinaturas.length > 0 && (
            <CampoForm label="Assinatura guardada">
              <Selecao
                vazio="Em branco, para assinar à mão"
                opcoes={assinaturas.map(({ nome }, i) => ({ id: String(i), nome }))}
                value={String(assinaturas.findIndex(({ rubricaDataUrl }) => rubricaDataUrl === bloco.rubricaDataUrl))}
                aoEscolher={lugar => {
                  // Option ids are positions in assinaturas, as text. The first one is '0', which
                  // is a non-empty string and so truthy, and still selects a signature; a falsy
                  // lugar is the blank choice, and comAssinatura then removes the rubric but keeps
                  // the name.
                  trocarSeCouber(comAssinatura(bloco, lugar ? assinaturas[Number(lugar)] : undefined))
                }}
              />
            </CampoForm>
          )}
          <CampoForm label="Nome" required>
            <CampoTexto maxLength={120} value={bloco.nome} aoMudar={nome => aoMudar({ ...bloco, nome })} />
          </CampoForm>
          <CampoForm label="Cargo">
            <CampoTexto maxLength={120} value={bloco.cargo ?? ''} aoMudar={cargo => aoMudar({ ...bloco, cargo })} />
          </CampoForm>
        </>
      )
    case 'espaco':
      return (
        <Numero
          rotulo="Altura"
          sufixo="mm"
          minimo={2}
          maximo={80}
          valor={bloco.alturaMm}
          aoMudar={alturaMm => aoMudar({ ...bloco, alturaMm })}
        />
      )
  }
}
