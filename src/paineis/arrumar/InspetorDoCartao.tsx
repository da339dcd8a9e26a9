/*
 * Edits the selected card: title, subject, size, month, company and who sees it. Most fields build
 * a changed copy of the piece and pass through one function that replaces it in the list being
 * edited. The roles take another path, straight to `editor`, because they belong to the card and
 * not to this one piece. The component keeps no draft of its own, so each field shows what the
 * list holds now.
 */
import { Trash2 } from 'lucide-react'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useEmpresa } from '@/sessao/empresa'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { MAIOR_ASSUNTO, MAIOR_TITULO } from '../quadro/arranjo/arranjo'
import { empresaDaPeca, idDaPeca, idDoCartao } from '../quadro/arranjo/idDaPeca'
import { largurasDaPeca, rotuloDaLargura } from '../quadro/arranjo/larguras'
import { papeisQueRecebem } from '../quadro/cartao'
import { rotulosDosPeriodos } from '../quadro/periodos'
import type { AlturaDaPeca, PecaDoPainel } from '../quadro/tipos'
import { trocarPeca } from './pecas'
import type { EdicaoDaLista } from './useEdicaoDaLista'
import type { EditorDoPainel } from './useEditorDoPainel'

const LARGURAS = largurasDaPeca.map(id => ({ id, nome: rotuloDaLargura(id) }))
/**
 * The Record type demands a label for each height, so a new AlturaDaPeca fails to compile until it
 * is named here.
 */
const ALTURAS: Record<AlturaDaPeca, string> = {
  auto: 'A do conteúdo',
  baixa: 'Baixa',
  media: 'Média',
  alta: 'Alta',
}

interface Props {
  editor: EditorDoPainel
  edicao: EdicaoDaLista
  peca: PecaDoPainel
  aoSelecionar: (id: string) => void
}

export function InspetorDoCartao({ editor, edicao, peca, aoSelecionar }: Props) {
  const { pecas, blocos, mudar, tirar, motivos } = edicao
  const avisar = useToast()
  const { empresasVisiveis } = useEmpresa()
  // The piece's id can also carry a company; the catalogue data and the roles are looked up by the
  // card's id alone.
  const cartaoId = idDoCartao(peca.id)
  const bloco = blocos.get(cartaoId)
  // Must stay below the hooks, which React needs to run in the same order at each render.
  if (!bloco) return null

  // Expects just the fields that change. A field set to undefined, as when the title is emptied,
  // loses its own value and the placeholder shows the card's title again. The text fields send a
  // `chave` made of field and piece, such as "titulo/" plus the id, so that successive keystrokes
  // in one field share the same key.
  function trocar(novos: Partial<PecaDoPainel>, chave?: string) {
    const novas = trocarPeca(pecas, peca.id, { ...peca, ...novos })
    // Changing the company changes the id, which may then clash with a piece already in the list;
    // the change is refused and the list stays as it was.
    if (!novas) return avisar('Este cartão já está no painel para essa empresa.', 'error')
    mudar(novas, chave ? { chave: `${chave}/${peca.id}` } : {})
    // The selection is kept by id, so it must follow the new one or the inspector would lose its
    // piece.
    if (novos.id) aoSelecionar(novos.id)
  }

  const recebem = papeisQueRecebem(bloco.colecoes)
  // Flips one role and leaves the others. With team A, B, C and a card for A and B, toggling B
  // keeps only A, and toggling C gives all three. The result follows the order of papeisDaEquipe,
  // whatever the order of the clicks.
  const alternar = (papel: (typeof papeisDaEquipe)[number]) =>
    editor.mudarPapeis(
      cartaoId,
      papeisDaEquipe.filter(um => (um === papel) !== bloco.papeis.includes(um)),
    )
  const motivo = motivos.get(peca.id)
  // A role that can't receive the card's data appears unmarked and locked even if it is in
  // bloco.papeis. The company field needs more than one visible company, since with one there is
  // nothing to choose.
  return (
    <div className="flex flex-col gap-3">
      <div>
        <h3 className="text-sm font-semibold text-slate-900">{bloco.titulo}</h3>
        <p className="text-sm text-slate-600">{bloco.oQueResponde}</p>
        {motivo && <p className="mt-1 text-sm text-amber-800">{motivo}</p>}
      </div>
      <CampoForm label="Título">
        <CampoTexto
          value={peca.titulo ?? ''}
          maxLength={MAIOR_TITULO}
          placeholder={bloco.titulo}
          aoMudar={titulo => trocar({ titulo: titulo || undefined }, 'titulo')}
        />
      </CampoForm>
      <CampoForm label="Assunto">
        <CampoTexto
          value={peca.secao ?? ''}
          maxLength={MAIOR_ASSUNTO}
          placeholder="Sem assunto"
          aoMudar={secao => trocar({ secao: secao || undefined }, 'secao')}
        />
      </CampoForm>
      <div className="grid grid-cols-2 gap-3">
        <CampoForm label="Largura">
          <Selecao opcoes={LARGURAS} value={peca.largura} aoEscolher={largura => trocar({ largura })} />
        </CampoForm>
        <CampoForm label="Altura">
          <Selecao opcoes={ALTURAS} value={peca.altura} aoEscolher={altura => trocar({ altura })} />
        </CampoForm>
      </div>
      {bloco.aceitaPeriodo && (
        <CampoForm label="Mês">
          <Selecao
            opcoes={rotulosDosPeriodos}
            vazio="O escolhido na tela"
            value={peca.periodo ?? ''}
            aoEscolher={periodo => trocar({ periodo: periodo || undefined })}
          />
        </CampoForm>
      )}
      {bloco.separaPorEmpresa && empresasVisiveis.length > 1 && (
        <CampoForm label="Empresa" hint="Preso a uma empresa, ele não segue a escolha do cabeçalho.">
          <Selecao
            opcoes={empresasVisiveis}
            vazio="A do cabeçalho"
            value={empresaDaPeca(peca.id)}
            aoEscolher={empresaId => trocar({ id: idDaPeca(cartaoId, empresaId) })}
          />
        </CampoForm>
      )}
      <GrupoForm
        label="Quem vê"
        hint="Vale em todos os painéis e na televisão. Sem ninguém marcado, valem os de sempre."
      >
        {papeisDaEquipe.map(papel => (
          <LinhaDeMarcar
            key={papel}
            checked={bloco.papeis.includes(papel) && recebem.includes(papel)}
            aoMudar={() => alternar(papel)}
            disabled={!recebem.includes(papel)}
            detalhe={recebem.includes(papel) ? undefined : 'Este papel não lê os dados do cartão.'}
          >
            {papel}
          </LinhaDeMarcar>
        ))}
      </GrupoForm>
      <Botao
        variante="secundario"
        icone={<Trash2 size={16} />}
        onClick={() => {
          // The selection is cleared along with the removal, so it doesn't keep an id that has
          // left the list.
          tirar(peca.id)
          aoSelecionar('')
        }}
      >
        Tirar do painel
      </Botao>
    </div>
  )
}
