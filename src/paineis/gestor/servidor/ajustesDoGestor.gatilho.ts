/*
 * Carries a change in either Gestor settings document over to what was already written, sector by
 * sector: new readers are copied onto the sector's stored reports, and a sector that goes from on
 * to off is handed to fecharAsDoSetor.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import {
  DOCUMENTO_DO_GESTOR,
  DOCUMENTO_PRIVADO_DO_GESTOR,
  normalizarConfigDoSetor,
  normalizarConfigPrivada,
} from '../ajustes/configDoGestor'
import { IDS_DOS_SETORES } from '../setores'
import { fecharAsDoSetor, mudarTodos } from './fecharAsDoSetor'

const DOCUMENTOS = [DOCUMENTO_DO_GESTOR, DOCUMENTO_PRIVADO_DO_GESTOR]

/** As cobranças de um setor desligado fecham-se; e quem deixa de ler um setor deixa de ler o que já se escreveu. */
export default gatilho({
  colecao: 'config',
  // After a deletion only antes is left, so the id is taken from whichever side exists.
  quando: ({ antes, depois }) => DOCUMENTOS.includes((depois ?? antes)!.id),
  async executar({ ambiente, antes, depois }, { banco }) {
    for (const setor of IDS_DOS_SETORES) {
      if ((depois ?? antes)!.id === DOCUMENTO_PRIVADO_DO_GESTOR) {
        // Both sides are compared normalised, so a save that leaves a sector's readers equal
        // rewrites none of its reports.
        const { leitores } = normalizarConfigPrivada(depois)
        if (!iguais(normalizarConfigPrivada(antes).leitores[setor], leitores[setor]))
          await mudarTodos(banco, `orgs/${ambiente}/gestor_relatorios`, [['setor', '==', setor]], {
            leitores: leitores[setor],
          })
      } else if (
        normalizarConfigDoSetor(antes?.[setor], setor).ligado &&
        !normalizarConfigDoSetor(depois?.[setor], setor).ligado
      )
        await fecharAsDoSetor(banco, ambiente, setor)
    }
  },
})
