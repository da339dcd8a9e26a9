/*
 * Builds the "Mais" menu of a document, leaving out what its state or the user's role does not
 * allow. Actions that need a reason or a choice open a window through abrir; the others run at
 * once through acoes. Being in the trash removes most items, but duplicating, downloading the
 * dossier and the hold do not depend on it.
 */
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { estaNaLixeira } from '../../envelope/guarda'
import { EM_ANDAMENTO } from '../../envelope/situacao'
import type { Envelope, SituacaoDoEnvelope } from '../../tipos'
import { useQuemAge } from '../useQuemAge'
import type { QualJanela } from './JanelaAberta'
import type { AcoesNaTela } from './useAcoesDoDocumento'

interface Props {
  envelope: Envelope
  situacao: SituacaoDoEnvelope
  /** Guardado por um processo: não se exclui. */
  guardado: boolean
  acoes: AcoesNaTela
  abrir: (janela: QualJanela) => void
}

/** O que se faz de vez em quando a um documento. */
export function MenuDoDocumento({ envelope, situacao, guardado, acoes, abrir }: Props) {
  const { uid, ehAdmin } = useQuemAge()
  const naLixeira = estaNaLixeira(envelope)
  // Looks only at the hold recorded on this envelope, and decides whether the hold item turns it
  // on or off. The guardado prop is a separate value and serves to remove "Excluir".
  const doDocumento = !!envelope.guardaJudicial?.ligadaEm
  // A condition that is not met must yield exactly false, because the filter at the end removes
  // false and would let null or undefined through.
  const itens: (AcaoDoMenu | false)[] = [
    { id: 'duplicar', rotulo: 'Duplicar', aoClicar: () => void acoes.duplicarDocumento() },
    !naLixeira && { id: 'organizar', rotulo: 'Pasta e etiquetas', aoClicar: () => abrir({ qual: 'organizar' }) },
    !naLixeira &&
      EM_ANDAMENTO.has(situacao) && {
        id: 'observador',
        rotulo: 'Incluir observador',
        // Open to each status in EM_ANDAMENTO, whereas "Cancelar" below asks for "em_curso"
        // itself.
        aoClicar: () => abrir({ qual: 'observador' }),
      },
    (ehAdmin || envelope.criadoPorUid === uid) && {
      id: 'dossie',
      rotulo: 'Baixar o dossiê',
      descricao: 'O documento, o histórico e as provas, num ZIP',
      aoClicar: () => void acoes.baixarDossie(),
    },
    !naLixeira &&
      (envelope.arquivadoEm
        ? {
            id: 'desarquivar',
            rotulo: 'Restaurar do arquivo',
            // Leaving the archive runs directly, while entering it opens a window that asks for
            // the reason. Only one of the two is in the menu at a time.
            aoClicar: () => void acoes.desarquivar(),
          }
        : { id: 'arquivar', rotulo: 'Arquivar', aoClicar: () => abrir({ qual: 'arquivar' }) }),
    ehAdmin && {
      id: 'guardar',
      rotulo: doDocumento ? 'Desligar a guarda judicial' : 'Guardar por processo judicial',
      // Passes the opposite of the present state, so an envelope on hold opens the window to turn
      // it off. With no pessoa, it concerns only this document.
      aoClicar: () => abrir({ qual: 'guardar', ligar: !doDocumento }),
    },
    situacao === 'em_curso' &&
      !naLixeira && { id: 'cancelar', rotulo: 'Cancelar', perigo: true, aoClicar: () => abrir({ qual: 'cancelar' }) },
    ehAdmin &&
      !naLixeira &&
      !guardado && { id: 'excluir', rotulo: 'Excluir', perigo: true, aoClicar: () => abrir({ qual: 'excluir' }) },
  ]

  return (
    <MenuDeAcoes rotulo="Mais" rotuloAcessivel="Mais ações do documento" itens={itens.filter(item => item !== false)} />
  )
}
