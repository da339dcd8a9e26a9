import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Lotacao, Turno } from '@/escalas/tipos'
import type { Ponto } from '../../tipos'
import { turnoDaCobertura } from '../relogio/turnoDaCobertura'

// Vem de um tablet, e junta-se a outros no id de um turno: longo demais, o gatilho falharia sempre.
const id = umId.max(200)
const COBERTURA = z.object({
  postoId: id,
  dia: z.string().refine(ehDiaIso),
  noLugarDeId: id.nullable(),
  noLugarDeNome: z.string().nullable(),
})

/** Quem bateu dizendo que cobre um posto passa a ter um turno nele, à espera de quem confirme. */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando: ({ antes, depois }) => !antes && !!depois?.cobertura,
  async executar({ ambiente, depois }, { banco }) {
    const { data: cobertura } = COBERTURA.safeParse(depois!.cobertura)
    if (!cobertura) return
    const { postoId, dia, noLugarDeId } = cobertura
    const { funcionarioId } = depois!
    const raiz = `orgs/${ambiente}`
    const caminhoDoTurno = (pessoa: string) => `${raiz}/turnos/${idDoTurno(postoId, dia, pessoa)}` as const
    await banco.transacao(async t => {
      const posto = await t.ler(`${raiz}/postos/${postoId}`)
      const pessoa = await t.ler(`${raiz}/funcionarios/${funcionarioId}`)
      const atual = await t.ler<Turno>(caminhoDoTurno(funcionarioId))
      // A cobertura que alguém já confirmou ou recusou não volta à espera.
      if (!posto || !pessoa || atual?.coberturaDoRelogio) return
      const coberto = noLugarDeId && {
        turno: await t.ler<Turno>(caminhoDoTurno(noLugarDeId)),
        lotacoes: await t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', noLugarDeId]] }),
      }
      t.mesclar(caminhoDoTurno(funcionarioId), turnoDaCobertura({ cobertura, pessoa, atual, ...coberto }))
    })
  },
})
