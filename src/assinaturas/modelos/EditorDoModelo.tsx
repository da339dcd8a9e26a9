/*
 * Edits one signature template, new or existing, and saves it. The draft holds the form data, and
 * its sections receive the same bundle of form, change function and errors, so an edit in one is
 * seen by the others on the next render. A newly chosen PDF lives beside the draft until saving.
 * Saving checks for errors first, then writes, and hands over to the caller only when the write
 * succeeded.
 */
import { useRef, useState } from 'react'
import { novoDocumento } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { type ErrosPorCampo, porCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_LARGA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { tamanhoMaximoDaMensagem } from '../envelope/constantes'
import { CampoLembreteAutomatico, CampoPrazoEmDias } from '../enviar/AssinaturaDaEmpresa'
import { CampoDePasta } from '../pecas/CampoDePasta'
import { EscolhaDeEtiquetas } from '../pecas/EscolhaDeEtiquetas'
import type { AssinaturasConfig } from '../tipos'
import { type CampoDoModelo, type DadosDoModelo, errosDoModelo } from './modelo'
import { PapeisDoModelo } from './PapeisDoModelo'
import { PdfDoModelo } from './PdfDoModelo'
import { MODELOS, type PdfNovo } from './pdfDeModeloNovo'
import { salvarModelo } from './salvarModelo'
import { TextoDoModelo } from './TextoDoModelo'

/**
 * The contract between the editor and its sections. `mudar` takes just the fields that change; a
 * nested value such as the list of roles has to be sent whole, because the merge is shallow.
 */
export interface PartesDoEditor {
  form: DadosDoModelo
  mudar: (mudanca: Partial<DadosDoModelo>) => void
  erros: ErrosPorCampo<CampoDoModelo>
}

/**
 * `as const` keeps `valor` as the literal modes, so what the cards hand back fits the `modo` field
 * without a cast.
 */
const MODOS = [
  { valor: 'assinatura', titulo: 'Assinatura', ajuda: 'Cada pessoa assina, ou recusa e diz por quê.' },
  { valor: 'ciencia', titulo: 'Ciência', ajuda: 'Cada pessoa diz que leu.' },
] as const

interface Props {
  /** Sem id, é um modelo que ainda não existe. */
  modelo: DadosDoModelo & { id?: string }
  config: AssinaturasConfig
  /**
   * Called after a successful write, with the id that `salvarModelo` returned.
   */
  aoSalvar: (id: string) => void
  aoVoltar: () => void
}

export function EditorDoModelo({ modelo, config, aoSalvar, aoVoltar }: Props) {
  // The id is taken out so that the draft, its comparison with the saved data and the form sent to
  // saving hold template data alone.
  const { id: idGuardado, ...dados } = modelo
  // A new template gets its id once, on the first render. Keeping it in state means that a second
  // attempt after a failed save uses the same id instead of drawing another one.
  const [id] = useState(() => idGuardado ?? novoDocumento(MODELOS).id)
  const { form, mudar: trocar, salvo, alterado, recomecar } = useRascunho<DadosDoModelo>(() => dados)
  const [pdfNovo, setPdfNovo] = useState<PdfNovo | null>(null)
  const [erroAoSalvar, setErroAoSalvar] = useState('')
  // Failures go to `erroAoSalvar`, which the page shows just above the save bar.
  const { gravar, gravando } = useGravacao({ mostrarErro: setErroAoSalvar })
  // The errors are computed from the current form through a function, so `cobrarErros` judges what
  // is on screen when the person saves.
  const { erros, cobrarErros } = useErrosDoFormulario(() => porCampo(errosDoModelo(form)))
  // A ref rather than state: the new value has to be readable at once, in the same tick in which
  // `aoSalvar` navigates, without waiting for a render.
  const saindo = useRef(false)
  usePerguntaAoSair({
    alterada: alterado,
    salvando: gravando,
    // Read through a function so that the answer is taken at the moment of leaving, not at the
    // last render.
    saiDoRegistro: () => !saindo.current,
  })
  // Merges over the latest draft, not over the `form` of this render. Two calls in a row, one with
  // `nome` and one with `pasta`, therefore both survive.
  const mudar = (mudanca: Partial<DadosDoModelo>) => trocar(atual => ({ ...atual, ...mudanca }))

  // Stops at the first obstacle: form errors end it before anything is written, and a failed write
  // leaves the person in the editor with the draft intact.
  async function salvar() {
    if (cobrarErros()) return
    let gravado = ''
    const deuCerto = await gravar(async () => {
      // `aoAbrir` carries the data as last saved, for comparison with the form, when the template
      // already existed; null says that there is no earlier version. The returned id goes out
      // through `gravado`, since `gravar` itself answers only whether it worked.
      gravado = await salvarModelo({ id, aoAbrir: idGuardado ? salvo : null, form, pdfNovo })
      return 'Modelo salvo.'
    }, 'salvar o modelo')
    if (!deuCerto) return
    // Must come before `aoSalvar`: that call may leave the page immediately, and the exit question
    // would still see an editor with unsaved changes.
    saindo.current = true
    aoSalvar(gravado)
  }

  const partes: PartesDoEditor = { form, mudar, erros }
  const {
    nome,
    descricao,
    tipo,
    modo,
    tipoDocumento,
    pasta,
    etiquetas,
    prazoDias,
    lembrete,
    lembreteACadaDias,
    mensagem,
  } = form
  // Some choices change two fields together. Switching to `ciencia` also clears `tipoDocumento`,
  // whose checkbox disappears in that mode, so a hidden 'contrato' cannot remain. Likewise
  // `lembrete` takes precedence over `lembreteACadaDias`: a template with an interval of 3 and no
  // `lembrete` shows the 3, and choosing a reminder stores it and sets the interval to 0. A new
  // template can be saved without any change; an existing one is not given that permission.
  return (
    <Pagina>
      <TituloDaPagina
        titulo={nome.trim() || (tipo === 'pdf' ? 'Novo modelo com PDF' : 'Novo modelo de texto')}
        acoes={
          <Botao variante="secundario" onClick={aoVoltar}>
            Voltar aos modelos
          </Botao>
        }
      />
      <SecaoDaPagina className="flex flex-col gap-6">
        <SecaoDoFormulario id="modelo" titulo="O modelo">
          <GradeDoFormulario minimo={LARGURA_LARGA}>
            <CampoForm label="Nome" required error={erros.nome}>
              <CampoTexto maxLength={120} value={nome} aoMudar={novo => mudar({ nome: novo })} />
            </CampoForm>
            <CampoForm label="Para que serve">
              <CampoTexto maxLength={200} value={descricao} aoMudar={nova => mudar({ descricao: nova })} />
            </CampoForm>
          </GradeDoFormulario>
          <CartoesDeOpcao
            rotulo="O que o documento pede"
            valor={modo}
            opcoes={MODOS}
            aoMudar={novo => mudar({ modo: novo, ...(novo === 'ciencia' && { tipoDocumento: undefined }) })}
          />
          {modo === 'assinatura' && (
            <LinhaDeMarcar
              checked={tipoDocumento === 'contrato'}
              detalhe="Um contrato costuma levar a assinatura da empresa."
              aoMudar={com => mudar({ tipoDocumento: com ? 'contrato' : undefined })}
            >
              É um contrato
            </LinhaDeMarcar>
          )}
          <CampoDePasta valor={pasta} aoMudar={nova => mudar({ pasta: nova })} />
          <EscolhaDeEtiquetas valor={etiquetas} aoMudar={novas => mudar({ etiquetas: novas })} />
        </SecaoDoFormulario>
        <SecaoDoFormulario id="papeis" titulo="Quem assina">
          <PapeisDoModelo {...partes} config={config} />
        </SecaoDoFormulario>
        <SecaoDoFormulario id="documento" titulo="O documento">
          {tipo === 'texto' ? (
            <TextoDoModelo {...partes} />
          ) : (
            <PdfDoModelo {...partes} pdfNovo={pdfNovo} aoEscolher={setPdfNovo} />
          )}
        </SecaoDoFormulario>
        <SecaoDoFormulario id="envio" titulo="O envio">
          <CampoForm label="Mensagem para quem vai assinar" hint={`(${mensagem.length}/${tamanhoMaximoDaMensagem})`}>
            <CaixaDeTexto
              maxLength={tamanhoMaximoDaMensagem}
              value={mensagem}
              aoMudar={nova => mudar({ mensagem: nova })}
            />
          </CampoForm>
          <CampoPrazoEmDias dias={prazoDias} error={erros.prazoDias} aoMudar={dias => mudar({ prazoDias: dias })} />
          <CampoLembreteAutomatico
            lembrete={lembrete ?? { vezesPorDia: 0, porDias: 0 }}
            aoMudar={novo => mudar({ lembrete: novo, lembreteACadaDias: 0 })}
            aCadaDias={lembrete ? 0 : lembreteACadaDias}
            aoTirar={() => mudar({ lembreteACadaDias: 0 })}
          />
        </SecaoDoFormulario>
        {erroAoSalvar && (
          <Aviso gravidade="impede" papel="alert">
            {erroAoSalvar}
          </Aviso>
        )}
        <BarraDeSalvar
          rotulo="Salvar modelo"
          mudou={alterado}
          salvaSemMudanca={!idGuardado}
          salvando={gravando}
          podeGravar
          aoSalvar={() => void salvar()}
          aoDescartar={() => {
            // Discarding needs both steps, because the chosen PDF is not part of the draft and
            // would otherwise still go along with the next save.
            recomecar(salvo)
            setPdfNovo(null)
          }}
        />
      </SecaoDaPagina>
    </Pagina>
  )
}
