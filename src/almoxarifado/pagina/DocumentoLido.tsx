/*
 * Reads one document of `almox_documentos` by its id and shows it as a notice, with the caller's
 * `acoes` attached whether it was found or not. Nothing is drawn while the reading runs, an alert
 * appears when no document comes back, and otherwise the details are shown, with the 'atencao'
 * gravity if `estornadoPor` is filled.
 */
import type { ReactNode } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { dataHoraDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import { contraparteDoDocumento, tituloDoDocumento } from '../saldos/textosDoDocumento'

/** O que um comprovante lido diz: o número, de quem, quando e o quê. */
export function DocumentoLido({ id, acoes }: { id: string; acoes: ReactNode }) {
  const { data: documento, loading } = useDoc('almox_documentos', id)
  // Loading is tested before absence, so that a document still on its way is not announced as one
  // that no longer exists.
  if (loading) return null
  if (!documento)
    return (
      <Aviso papel="alert" acoes={acoes}>
        É um comprovante do almoxarifado, mas o documento dele não existe mais, ou não é de quem você atende.
      </Aviso>
    )
  const { nome, apoio } = contraparteDoDocumento(documento)
  return (
    <Aviso gravidade={documento.estornadoPor ? 'atencao' : 'info'} papel="status" acoes={acoes}>
      <b>
        {tituloDoDocumento(documento)} {documento.numero}
      </b>
      {documento.estornadoPor && ' — estornado'}
      <br />
      {dataHoraDoAlmox(documento.quando)} · {nome} ({apoio})
      <ul className="mt-1">
        {documento.linhas.map(linha => (
          <li key={`${linha.itemId}|${linha.tamanho}`}>
            {quantidadeComUnidade(linha.quantidade, linha.unidade)} de {linha.nome}
            {linha.tamanho && `, tam. ${linha.tamanho}`}
          </li>
        ))}
      </ul>
    </Aviso>
  )
}
