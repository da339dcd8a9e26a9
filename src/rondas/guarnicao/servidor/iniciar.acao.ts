/*
 * Puts a planned mission on the road. The photo paths are checked first; then one transaction
 * reads the mission and takes it through two gates, what the departure itself lacks and what is
 * pending in the plan. The faces are matched last, while the update is being built, so a refusal
 * at any of these points comes before anything is written.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { LIMIAR_IDENTIDADE } from '@/data/rosto/faceLimiar'
import { umId } from '@/data/servidor/umId'
import { faltasParaIniciar } from '../../escolta/partidaEVolta'
import { comoSaiHoje, pendenciasDaMissao, pendenciasQueSeguram } from '../../escolta/pendencias'
import { abrirEscolta, caminhoDaEscolta } from '../../escolta/servidor/abrirEscolta'
import { acaoDaEscolta } from '../../escolta/servidor/acao'
import { contextoDaEscolta } from '../../escolta/servidor/contextoDaEscolta'
import { registrarPasso } from '../../escolta/servidor/eventos'
import type { Escolta } from '../../escolta/tipos'
import { conferirFotos } from './conferirFotos'

const UmRosto = z.object({ funcionarioId: umId, distancia: z.number().min(0), foto: z.string().max(400) })
type Rosto = z.output<typeof UmRosto>

/**
 * Walks the crew, not the readings: a member without one is refused, a reading of someone outside
 * the crew is ignored, and of two for the same person the first counts.
 */
function rostosDaSaida({ equipe, confirmacaoFacial }: Escolta, lidos: readonly Rosto[], em: string) {
  if (!confirmacaoFacial) return []
  return equipe.map(({ funcionarioId, nome }): Escolta['rostosNoInicio'][number] => {
    const lido = lidos.find(rosto => rosto.funcionarioId === funcionarioId)
    recusarSe(!(lido && lido.distancia <= LIMIAR_IDENTIDADE) && `Falta conferir o rosto de ${nome}.`)
    return { ...lido!, nome, em }
  })
}

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId, rostos: z.array(UmRosto).max(60).default([]) }),
  async executar({ escoltaId, rostos }, { banco, ator }) {
    conferirFotos(
      ator,
      escoltaId,
      rostos.map(({ foto }) => foto),
    )
    await banco.transacao(async t => {
      const escolta = await abrirEscolta(t, ator, escoltaId, 'chefe')
      recusarSe(faltasParaIniciar(escolta)[0]?.texto)
      // The plan is judged as leaving today, not on its planned date: a mission due on 2020-01-01
      // is still held by a CNV that ran out on 2020-01-02.
      const saindo = comoSaiHoje(escolta, hoje())
      const doPlano = pendenciasDaMissao(saindo, await contextoDaEscolta(t, ator.orgId, saindo))
      recusarSe(pendenciasQueSeguram(doPlano, escolta)[0]?.texto)
      const em = agoraEmISO()
      t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), {
        status: 'em_rota',
        iniciadaEm: em,
        iniciadaPorNome: ator.nome,
        rostosNoInicio: rostosDaSaida(escolta, rostos, em),
      })
      registrarPasso(t, ator, escolta, 'iniciada', em)
    })
    return {}
  },
})
