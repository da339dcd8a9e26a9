/*
 * Lists the evidence files people sent while signing, by type, name, hash, size and time, without
 * showing the files themselves. A read error, loading and an empty list are handled before the
 * list is drawn. The empty message depends on what the signers were asked for, so it does not
 * claim that only the code was requested while a file may still be due.
 */
import { Camera, IdCard, type LucideIcon, Paperclip } from 'lucide-react'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { nomeDoRelogio } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ehEvidencia, ROTULOS_DAS_EVIDENCIAS } from '../../envelope/provas'
import type { Evidencia, Signatario, TipoDeEvidencia } from '../../tipos'

/**
 * The full Record makes the type checker ask for an icon whenever a new evidence type is added.
 */
const ICONES: Readonly<Record<TipoDeEvidencia, LucideIcon>> = { selfie: Camera, documento: IdCard, anexo: Paperclip }

interface Props {
  evidencias: readonly Evidencia[]
  signatarios: readonly Signatario[]
  /**
   * Keyed by the seq of the evidence, not by signer id. Two entries with the same signatarioId can
   * therefore carry different names, as when the person in that place was swapped.
   */
  nomesNaHora: ReadonlyMap<number, string>
  carregando: boolean
  erro: Error | null
}

/**
 * The order of the early returns matters. Error comes first and loading second, so an empty list
 * is reported as "no evidence" only after a reading that ended well.
 */
export function ListaDeEvidencias({ evidencias, signatarios, nomesNaHora, carregando, erro }: Props) {
  if (erro)
    return (
      <Aviso gravidade="impede" papel="alert">
        Não consegui ler o histórico: {mensagemDeErro(erro, 'ler o histórico')}
      </Aviso>
    )
  if (carregando) return <Esqueleto linhas={2} />
  // True if at least one signer has a factor that counts as evidence; a signer without fatores
  // counts as having none. With only "cpf" the empty message adds that just the code was
  // requested, and with "selfie" it leaves that out.
  const pediuArquivos = signatarios.some(({ fatores = [] }) => fatores.some(ehEvidencia))
  if (!evidencias.length)
    return (
      <p className="text-sm text-slate-600">
        Nenhuma evidência neste documento{!pediuArquivos && ' (só o código de confirmação foi pedido)'}.
      </p>
    )
  return (
    <div className="flex flex-col gap-2">
      <Aviso gravidade="info">
        Selfie, foto do documento e anexos que as pessoas enviaram ao assinar. Aqui aparece só que elas existem, o
        código (SHA-256) e a hora — a imagem é dado sensível e vai no dossiê, para quem precisa provar.
      </Aviso>
      <ul className="divide-y divide-slate-200">
        {evidencias.map(({ seq, tipo, signatarioId, em, hash, bytes, nomeDoArquivo, descartada }) => {
          const Icone = ICONES[tipo]
          // Falls back to the signer's present name when the map has no entry for this seq. If
          // neither is found, the name is simply left out of the row.
          const nome = nomesNaHora.get(seq) ?? signatarios.find(({ id }) => id === signatarioId)?.nome
          return (
            <li key={seq} className="flex gap-3 py-2.5 text-sm">
              <Icone aria-hidden size={16} className="mt-0.5 shrink-0 text-slate-500" />
              <div className="min-w-0 flex-1">
                <p className="break-words text-slate-900">
                  <span className="font-medium">{ROTULOS_DAS_EVIDENCIAS[tipo]}</span>
                  {nome && ` · ${nome}`}
                  {nomeDoArquivo && ` · ${nomeDoArquivo}`}
                  {descartada && <span className="text-amber-800"> · substituída — o arquivo foi apagado</span>}
                </p>
                <p className="font-mono text-xs break-all text-slate-600">SHA-256 {hash}</p>
                <p className="text-xs text-slate-600">
                  {dataHoraBr(em)} ({nomeDoRelogio(em)}){bytes !== null && ` · ${tamanhoEmTexto(bytes)}`}
                </p>
              </div>
              <span className="shrink-0 text-xs text-slate-500 tabular-nums">#{seq}</span>
            </li>
          )
        })}
      </ul>
    </div>
  )
}
