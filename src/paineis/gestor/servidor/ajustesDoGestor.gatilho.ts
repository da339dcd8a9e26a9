import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import {
  DOCUMENTO_DO_GESTOR,
  DOCUMENTO_PRIVADO_DO_GESTOR,
  normalizarConfigDoSetor,
  normalizarConfigPrivada,
} from '../ajustes/configDoGestor'
import { camposDoFim, SITUACOES_VIVAS } from '../cobranca'
import { IDS_DOS_SETORES } from '../setores'

const DOCUMENTOS = [DOCUMENTO_DO_GESTOR, DOCUMENTO_PRIVADO_DO_GESTOR]

/** O setor desligado já não tem rodada que feche as cobranças dele; e quem deixa de ler um setor deixa de ler o que já se escreveu. */
export default gatilho({
  colecao: 'config',
  quando: ({ antes, depois }) => DOCUMENTOS.includes((depois ?? antes)!.id),
  async executar({ ambiente, antes, depois }, { banco }) {
    const raiz = `orgs/${ambiente}`
    async function mudarTodos(colecao: string, filtros: [string, '==' | 'in', unknown][], campos: object) {
      for await (const pagina of banco.paginas(`${raiz}/${colecao}`, { filtros }, 200)) {
        const lote = banco.lote()
        for (const { id } of pagina) lote.atualizar(`${raiz}/${colecao}/${id}`, campos)
        await banco.escrever(lote)
      }
    }
    for (const setor of IDS_DOS_SETORES) {
      if ((depois ?? antes)!.id === DOCUMENTO_PRIVADO_DO_GESTOR) {
        const leitores = normalizarConfigPrivada(depois).leitores[setor]
        if (!iguais(normalizarConfigPrivada(antes).leitores[setor], leitores))
          await mudarTodos('gestor_relatorios', [['setor', '==', setor]], { leitores })
      } else if (
        normalizarConfigDoSetor(antes?.[setor], setor).ligado &&
        !normalizarConfigDoSetor(depois?.[setor], setor).ligado
      )
        await mudarTodos(
          'gestor_cobrancas',
          [
            ['setor', '==', setor],
            ['situacao', 'in', SITUACOES_VIVAS],
          ],
          camposDoFim('setor-desligado', new Date().toISOString()),
        )
    }
  },
})
