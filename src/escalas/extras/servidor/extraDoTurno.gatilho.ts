import { isDeepStrictEqual } from 'node:util'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import type { Extra, Lotacao, Posto, Turno, ValorDoExtraNaTabela } from '../../tipos'
import { extraDoTurno, podeSerDiaria } from '../extraDoTurno'

export default gatilho<Turno>({
  colecao: 'turnos',
  quando: ({ antes, depois }) => podeSerDiaria(antes) || podeSerDiaria(depois),
  // Parte do turno como está, e não da mudança: repetido ou atrasado, chega ao mesmo extra.
  executar: ({ ambiente, id, em }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const caminho = `${raiz}/extras/${id}`
      const [turno, extra] = await Promise.all([t.ler<Turno>(`${raiz}/turnos/${id}`), t.ler<Extra>(caminho)])
      const { funcionarioId, postoId } = turno ?? extra ?? {}
      if (!funcionarioId || !postoId) return
      const [pessoa, posto, escalas, tabela] = await Promise.all([
        banco.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`),
        banco.ler<Posto>(`${raiz}/postos/${postoId}`),
        banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] }),
        t.buscar<ValorDoExtraNaTabela>(`${raiz}/extras_tabela`),
      ])
      const mudanca = extraDoTurno({ turno, extra, pessoa, posto, escalas, tabela })
      if (!mudanca || isDeepStrictEqual({ ...extra, ...mudanca }, { ...extra })) return
      if (extra) t.atualizar(caminho, { ...mudanca, atualizadoEm: em })
      else t.criar(caminho, { ...mudanca, criadoEm: em, atualizadoEm: em })
    }),
})
