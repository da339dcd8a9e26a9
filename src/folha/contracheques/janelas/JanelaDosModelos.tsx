/*
 * Connects the template picker to the payslips of a preview and to each company's saved default.
 * The picker opens once the documents and the settings are both read; an error in either one shows
 * a message and closes the window.
 */
import { useEffect } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { fechaAFolha } from '../../direitos'
import type { LinhaDaPrevia } from '../../previa/lista/linhasDaPrevia'
import type { Previa } from '../../previa/tipos'
import { contaDeQueDepende } from '../holeritesDaPrevia'
import { modeloQueVale } from '../papel/configDeContracheques'
import { useConfigDeContracheques } from '../papel/useConfigDeContracheques'
import { useContrachequesAImprimir } from '../useContrachequesAImprimir'
import { EscolhaDeModeloDeContracheque } from './EscolhaDeModeloDeContracheque'

interface Props {
  previa: Previa
  linhas: readonly LinhaDaPrevia[]
  aoFechar: () => void
}

/** A escolha do modelo, ligada aos padrões que cada empresa guardou. */
export function JanelaDosModelos({ previa, linhas, aoFechar }: Props) {
  const notify = useToast()
  const { ator } = useAuth()
  const { salvarPadrao, ...ajustes } = useConfigDeContracheques()
  const { docs: lidos, erro: dosDocumentos } = useContrachequesAImprimir(previa, linhas)
  // The empty list stands in until the documents arrive; the picker is kept closed meanwhile.
  const docs = lidos ?? []
  const erro = dosDocumentos ?? ajustes.erro
  // A company without an id becomes the empty key, the same one the picker uses to look up the
  // default of its first document.
  const empresaIds = [...new Set(docs.map(({ empresa }) => empresa.id ?? ''))]

  useEffect(() => {
    // Closing matters here: with an error the picker never opens, and the parent would go on
    // believing that it had.
    if (!erro) return
    notify(mensagemDeErro(erro, 'montar os documentos'), 'error')
    aoFechar()
  }, [erro, notify, aoFechar])

  // Both outcomes are handled, so the promise given to the picker resolves even when saving fails.
  const usarComoPadrao = (ids: string[], modelo: string) =>
    salvarPadrao(ids, 'mensal', modelo).then(
      () => notify('Padrão gravado.'),
      falha => notify(mensagemDeErro(falha, 'gravar o padrão'), 'error'),
    )

  return (
    <EscolhaDeModeloDeContracheque
      aberto={!!lidos && !ajustes.carregando && !erro}
      aoFechar={aoFechar}
      docs={docs}
      leitura={contaDeQueDepende(
        previa,
        docs.every(({ origem }) => origem === 'congelado'),
      )}
      padroes={Object.fromEntries(empresaIds.map(id => [id, modeloQueVale(ajustes, id, 'mensal').id]))}
      daEmpresa={ajustes.cfg.modelos ?? []}
      aoUsarComoPadrao={usarComoPadrao}
      podeMudarPadrao={!!ator && fechaAFolha(ator)}
    />
  )
}
