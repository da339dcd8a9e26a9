/*
 * Draws one template of the company's list, with its summary and its actions, and defines the
 * marks that tell which action is running. The row changes nothing itself: it calls the callbacks
 * it was given, and the parent sends back the mark through `ocupado`. A mark joins the kind of
 * action to the item's id, so the spinner appears on the exact button that was pressed.
 */
import { Archive, ArchiveRestore, Copy, FileText, LoaderCircle, Pencil, Type, Users } from 'lucide-react'
import type { ReactNode } from 'react'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { rotaParaUsarModelo } from '../enviar/modeloNoEnvio'
import type { ModeloDeAssinatura } from '../tipos'
import { rotaDoEnvioEmMassa } from './rotas'

/** O que se está a fazer com um item da lista: um de cada vez. */
export const ocupadoCom = {
  // The prefix keeps actions on the same item apart: for id `x1`, duplicating is `d:x1` and
  // archiving is `a:x1`. Whoever sets the mark and whoever compares it must both build it here.
  duplicar: (id: string) => `d:${id}`,
  // Serves archiving and restoring alike; a row offers just one of the two at a time.
  arquivar: (id: string) => `a:${id}`,
  copiar: (id: string) => `b:${id}`,
}

/**
 * For a PDF, counts pages and fields, with a missing `pdf` counting as 0 pages. For a text
 * template it is the title, or an empty string, which the row then leaves out of its line of
 * details.
 */
const resumoDoModelo = ({ tipo, pdf, campos, texto }: ModeloDeAssinatura): string =>
  tipo === 'pdf'
    ? `${quantidadeComNome(pdf?.paginas ?? 0, 'página', 'páginas')}, ${quantidadeComNome(campos.length, 'campo', 'campos')}`
    : (texto?.titulo ?? '')

interface Props {
  modelo: ModeloDeAssinatura
  ocupado: string | null
  aoEditar: () => void
  aoDuplicar: () => void
  /** `arquivado`: como está agora. */
  aoArquivar: (arquivado: boolean) => void
}

/**
 * An archived template loses the two links for sending but can still be edited, duplicated and
 * restored.
 */
export function LinhaDoModelo({ modelo, ocupado, aoEditar, aoDuplicar, aoArquivar }: Props) {
  const { id, descricao, tipo, modo, pasta, papeis, usos } = modelo
  const nome = modelo.nome.trim() || 'Modelo sem nome'
  // Only an explicit false means archived; a template without the `ativo` field counts as active.
  const arquivado = modelo.ativo === false
  const editadoEm = diaBr(modelo.atualizadoEm)
  const Icone = tipo === 'pdf' ? FileText : Type
  // Builds the buttons that write data. Any action in progress disables them all, while the
  // spinner replaces the icon only where the mark matches. Editing does not pass through here and
  // so is never disabled.
  const acao = (marca: string, rotulo: string, icone: ReactNode, agir: () => void) => (
    <BotaoIcone title={rotulo} aria-label={`${rotulo} ${nome}`} disabled={!!ocupado} onClick={agir}>
      {ocupado === marca ? <LoaderCircle aria-hidden size={16} className="animate-spin" /> : icone}
    </BotaoIcone>
  )
  // Empty parts are dropped before joining: a text template with no title and no folder reads
  // “Texto · assinatura”, with no stray separators.
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3">
      <Icone aria-hidden size={20} className="shrink-0 text-slate-500 max-sm:hidden" />
      <div className="min-w-0 flex-1 basis-64">
        <button type="button" onClick={aoEditar} className="text-left font-medium text-marca-700 hover:underline">
          {nome}
        </button>
        {descricao && <p className="truncate text-sm text-slate-700">{descricao}</p>}
        <p className="text-xs leading-5 text-slate-600">
          {[
            tipo === 'pdf' ? 'PDF' : 'Texto',
            resumoDoModelo(modelo),
            modo === 'ciencia' ? 'ciência' : 'assinatura',
            pasta,
          ]
            .filter(Boolean)
            .join(' · ')}
          {' · '}
          <Users aria-hidden size={12} className="mr-1 inline" />
          {papeis.map(({ rotulo }) => rotulo).join(', ')}
        </p>
      </div>
      <p className="text-right text-xs leading-5 text-slate-600">
        <span title="Documentos enviados com este modelo">{quantidadeComNome(usos, 'uso', 'usos')}</span>
        {editadoEm && <span className="block max-lg:hidden">editado {editadoEm}</span>}
      </p>
      <div className="flex items-center gap-1 text-sm">
        {!arquivado && (
          <>
            <LinkDeRota to={rotaParaUsarModelo(id)} aria-label={`Usar ${nome}`} className={LINK}>
              Usar
            </LinkDeRota>
            <LinkDeRota to={rotaDoEnvioEmMassa(id)} aria-label={`Enviar ${nome} em massa`} className={LINK}>
              Em massa
            </LinkDeRota>
          </>
        )}
        <BotaoIcone title="Editar" aria-label={`Editar ${nome}`} onClick={aoEditar}>
          <Pencil aria-hidden size={16} />
        </BotaoIcone>
        {acao(ocupadoCom.duplicar(id), 'Duplicar', <Copy aria-hidden size={16} />, aoDuplicar)}
        {arquivado
          ? acao(ocupadoCom.arquivar(id), 'Restaurar', <ArchiveRestore aria-hidden size={16} />, () => aoArquivar(true))
          : acao(ocupadoCom.arquivar(id), 'Arquivar', <Archive aria-hidden size={16} />, () => aoArquivar(false))}
      </div>
    </li>
  )
}

/**
 * Declared after the component that uses it, which works because it is read while rendering, when
 * the module has already finished loading.
 */
const LINK = 'alvo inline-flex items-center rounded-md px-2 font-medium text-marca-700 hover:bg-marca-50'
