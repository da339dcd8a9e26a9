/*
 * Draws the toolbar of one block of a document model: its alignment or list style, the condition
 * under which it is printed, and the buttons that act on it. It holds no state. Each choice builds
 * a whole new block from the current one and hands it to trocar, while moving, duplicating,
 * removing and bolding are left to the parent's callbacks.
 */
import { ArrowDown, ArrowUp, Bold, Copy, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { camposAutomaticos, fontesPorAlvo, rotuloDoCampo } from '../campos/camposAutomaticos'
import { type Alinhamento, type BlocoDoModelo, type ModeloDeDocumento, TIPOS_DE_BLOCO } from '../modelo'

interface Props {
  bloco: BlocoDoModelo
  modelo: ModeloDeDocumento
  trocar: (bloco: BlocoDoModelo) => void
  negritar: () => void
  /** Ausentes no primeiro e no último. */
  aoSubir?: () => void
  aoDescer?: () => void
  aoDuplicar: () => void
  aoTirar: () => void
}

const ALINHAMENTOS: Record<Alinhamento, string> = {
  esquerda: 'À esquerda',
  centro: 'Ao centro',
  direita: 'À direita',
  justificado: 'Justificado',
}
/**
 * Titles and images are offered no justified option; the discarded name exists only to leave that
 * key out of the rest.
 */
const { justificado: _, ...SEM_JUSTIFICAR } = ALINHAMENTOS

/**
 * Types that get the bold button. A titulo stays out because its editor strips the ** marks from
 * the text.
 */
const COM_NEGRITO = new Set(['texto', 'clausula', 'destaque'])

const COMPACTA = 'min-h-8 w-auto max-w-44 py-1 text-xs'

/**
 * A missing aoApertar disables the button instead of hiding it, so the first block keeps a greyed
 * "Subir" and the other buttons stay in place.
 */
const Acao = ({
  rotulo,
  dica,
  aoApertar,
  children,
}: {
  rotulo: string
  dica: string
  aoApertar?: () => void
  children: ReactNode
}) => (
  <BotaoIcone title={dica} aria-label={rotulo} disabled={!aoApertar} onClick={aoApertar}>
    {children}
  </BotaoIcone>
)

export function BarraDoBloco({ bloco, modelo, trocar, negritar, aoSubir, aoDescer, aoDuplicar, aoTirar }: Props) {
  // The empty string stands for "no condition" and matches the "sempre" option; choosing that
  // option stores undefined again, so no empty key is kept in the block.
  const { tipo, se = '' } = bloco
  // Offers the automatic fields whose source suits the model's target, plus the one this block
  // already uses. Without that exception, a condition left from another target would have no
  // option to show in the select.
  const dosCadastros = camposAutomaticos.filter(
    ({ fonte, chave }) => fontesPorAlvo[modelo.alvo].includes(fonte) || chave === se,
  )
  return (
    <div
      role="toolbar"
      aria-label={`Bloco ${TIPOS_DE_BLOCO[tipo].rotulo.toLowerCase()}`}
      className="flex flex-1 flex-wrap items-center gap-x-1"
    >
      <span className="mr-1 font-semibold text-slate-800">{TIPOS_DE_BLOCO[tipo].rotulo}</span>
      {(tipo === 'texto' || tipo === 'titulo' || tipo === 'imagem') && (
        <SelecaoComBusca
          aria-label="Alinhamento"
          className={COMPACTA}
          value={bloco.alinhamento ?? (tipo === 'texto' ? 'justificado' : 'esquerda')}
          opcoes={tipo === 'texto' ? ALINHAMENTOS : SEM_JUSTIFICAR}
          aoEscolher={alinhamento => trocar({ ...bloco, alinhamento: alinhamento as Alinhamento })}
        />
      )}
      {tipo === 'lista' && (
        <SelecaoComBusca
          aria-label="Tipo de lista"
          className={COMPACTA}
          value={bloco.ordenada ? 'sim' : 'nao'}
          opcoes={{ nao: 'Com marcador', sim: 'Numerada' }}
          aoEscolher={ordenada => trocar({ ...bloco, ordenada: ordenada === 'sim' || undefined })}
        />
      )}
      <span className="flex items-center gap-1">
        Sai
        <SelecaoComBusca
          aria-label="Quando este bloco sai"
          className={COMPACTA}
          value={se}
          aoEscolher={(chave: string) => trocar({ ...bloco, se: chave || undefined })}
        >
          <option value="">sempre</option>
          <optgroup label="Só se tiver valor">
            {[...modelo.campos, ...dosCadastros].map(({ chave }) => (
              <option key={chave} value={chave}>
                {rotuloDoCampo(chave, modelo.campos)}
              </option>
            ))}
          </optgroup>
        </SelecaoComBusca>
      </span>
      <span className="ml-auto flex items-center">
        {COM_NEGRITO.has(tipo) && (
          <BotaoIcone
            title="Negrito (Ctrl+B)"
            aria-label="Negrito"
            // O texto marcado continua marcado.
            onMouseDown={evento => evento.preventDefault()}
            onClick={negritar}
          >
            <Bold aria-hidden size={16} />
          </BotaoIcone>
        )}
        <Acao rotulo="Subir bloco" dica="Subir" aoApertar={aoSubir}>
          <ArrowUp aria-hidden size={16} />
        </Acao>
        <Acao rotulo="Descer bloco" dica="Descer" aoApertar={aoDescer}>
          <ArrowDown aria-hidden size={16} />
        </Acao>
        <Acao rotulo="Duplicar bloco" dica="Duplicar" aoApertar={aoDuplicar}>
          <Copy aria-hidden size={16} />
        </Acao>
        <Acao rotulo="Tirar bloco" dica="Tirar" aoApertar={aoTirar}>
          <Trash2 aria-hidden size={16} />
        </Acao>
      </span>
    </div>
  )
}
