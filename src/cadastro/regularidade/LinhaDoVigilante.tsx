/*
 * Draws one guard of the queue: name, role, last check, the two validities with their seals, and
 * the buttons to act on the person. Nothing is computed about dates here; each situation comes
 * ready in `linha` and only picks a tone and a text. `acoes` decides two things at once: when it
 * is null the buttons go away and the name is no longer a link.
 */
import { ExternalLink, Eye, Paperclip } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { SituacaoDaValidade } from '../validades'
import type { VigilanteNaFila } from './filaDosVigilantes'

/**
 * The `Record` type demands an entry for each situation, so a new one does not compile until it
 * has a seal. Missing and soon-to-expire dates share a tone and are told apart by the text.
 */
const SELOS: Record<SituacaoDaValidade, [tom: Tom, texto: string]> = {
  vencido: ['grave', 'vencida'],
  'sem-data': ['atencao', 'sem data'],
  vencendo: ['atencao', 'vencendo'],
  ok: ['ok', 'em dia'],
}

/**
 * `dia` and `situacao` are independent props: the date is only printed, with a dash when there is
 * none, and the seal does not check it against today.
 */
const Validade = ({ nome, dia, situacao }: { nome: string; dia: string | undefined; situacao: SituacaoDaValidade }) => {
  const [tom, texto] = SELOS[situacao]
  return (
    <div className="w-36 text-sm max-sm:w-auto max-sm:flex-1">
      <p className="text-xs text-slate-600">{nome}</p>
      <p className="text-slate-900 tabular-nums">{diaBr(dia) || '—'}</p>
      <Selo tom={tom} discreto>
        {texto}
      </Selo>
    </div>
  )
}

/**
 * Each action takes the whole row, so a single object can serve the entire list.
 */
export interface AcoesDoVigilante {
  /**
   * The button for this one is disabled while the row has no CPF, with the cause in its title;
   * attaching stays possible.
   */
  consultar: (linha: VigilanteNaFila) => void
  anexar: (linha: VigilanteNaFila) => void
  /**
   * Offered only on rows that have a `declaracaoUrl`.
   */
  ver: (linha: VigilanteNaFila) => void
}

interface PropsDaLinha {
  linha: VigilanteNaFila
  /** Nula para quem só acompanha as validades. */
  acoes: AcoesDoVigilante | null
}

/**
 * Only people from `funcionarios` get a link, and only if `abreFicha`; those from `prestadores`
 * stay as plain text. The id is encoded so that a character such as & in it cannot cut the query
 * string.
 */
const nomeComCaminho = ({ colecao, id, nome }: VigilanteNaFila, abreFicha: boolean): ReactNode =>
  colecao === 'funcionarios' && abreFicha ? (
    <LinkDeRota to={`/app/funcionarios?ficha=${encodeURIComponent(id)}&aba=documentos`}>{nome}</LinkDeRota>
  ) : (
    <span className="font-medium text-slate-900">{nome}</span>
  )

/**
 * `memo` compares both props by identity, so a row is skipped only while the parent hands over the
 * same `linha` and the same `acoes` object. Building `acoes` anew at each render would redraw the
 * rows every time.
 */
export const LinhaDoVigilante = memo(({ linha, acoes }: PropsDaLinha) => {
  const { conferidoEm, conferidoPor } = linha
  return (
    <div className="flex flex-wrap items-center gap-x-5 gap-y-2 border-b border-slate-100 px-4 py-2.5">
      <div className="min-w-0 flex-1 basis-56 text-sm max-sm:basis-full">
        <p className="truncate">{nomeComCaminho(linha, acoes !== null)}</p>
        <p className="truncate text-slate-600">
          {linha.funcao}
          {linha.colecao === 'prestadores' && ' · eventos'}
        </p>
        <p className="truncate text-xs text-slate-600">
          {conferidoEm
            ? `Conferido em ${diaBr(conferidoEm)}${conferidoPor ? ` por ${conferidoPor}` : ''}`
            : 'Nunca conferido na PF'}
        </p>
      </div>
      <Validade nome="CNV" dia={linha.cnvValidade} situacao={linha.cnv} />
      <Validade nome="Formação/reciclagem" dia={linha.reciclagemValidade} situacao={linha.reciclagem} />
      {acoes && (
        <div className="flex items-center justify-end gap-2 @max-[53rem]:w-full @min-[53rem]:w-64">
          {linha.declaracaoUrl && (
            <BotaoIcone title={`Ver a declaração de ${linha.nome}`} onClick={() => acoes.ver(linha)}>
              <Eye aria-hidden size={17} />
            </BotaoIcone>
          )}
          <Botao
            variante="escritorio"
            icone={<ExternalLink aria-hidden size={14} />}
            aria-label={`Consultar ${linha.nome} no portal da PF`}
            disabled={!linha.cpf}
            title={linha.cpf ? undefined : 'O cadastro está sem o CPF'}
            onClick={() => acoes.consultar(linha)}
          >
            Consultar
          </Botao>
          <Botao
            variante="escritorio"
            icone={<Paperclip aria-hidden size={14} />}
            aria-label={`Anexar a declaração de ${linha.nome}`}
            onClick={() => acoes.anexar(linha)}
          >
            Anexar
          </Botao>
        </div>
      )}
    </div>
  )
})
