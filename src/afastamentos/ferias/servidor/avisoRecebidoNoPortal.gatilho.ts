import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { CANCELADA } from '@/cadastro/prazos/periodosDasFerias'
import type { DocumentoPublicado } from '@/comunicacao/publicados/publicado'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import type { Ferias } from '../../tipos'

/** Quem recebe o aviso pelo portal dá a mesma ciência de quem assina o papel: sem ela, as férias passariam por não avisadas. */
export default gatilho<DocumentoPublicado>({
  colecao: 'documentos_publicados',
  quando: ({ antes, depois }) => depois?.tipo === 'aviso_ferias' && !antes?.ciencia && !!depois.ciencia,
  executar: ({ ambiente, depois }, { banco }) =>
    banco.transacao(async t => {
      const { funcionarioId, referencia, ciencia } = depois!
      const raiz = `orgs/${ambiente}`
      const dela = await t.buscar<Ferias>(`${raiz}/ferias`, { filtros: [['funcionarioId', '==', funcionarioId]] })
      const avisadas = dela.filter(
        ({ inicio, status, comunicadoEm }) => inicio === referencia && status !== CANCELADA && !comunicadoEm,
      )
      for (const { id } of avisadas)
        t.atualizar(`${raiz}/ferias/${id}`, { comunicadoEm: diaNoFuso(paraMs(ciencia!.em)) })
    }),
})
