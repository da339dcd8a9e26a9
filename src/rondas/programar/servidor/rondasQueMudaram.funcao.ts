import { passaNosFiltros } from '@nuvem/comum/consulta'
import { semOcultos } from '@nuvem/servidor/acesso'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { somarDias } from '@/data/calendario/dias'
import { type ComPassado, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import { leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira, SEM_VINCULO } from '@/sessao/permissoes/dados'
import { acesso } from '../../acesso'
import { instanteDaHora, programaEm } from '../../baseamento/janelas'
import type { Ronda } from '../../tipos'

/** De que clientes foi depois, quem a teve não precisa saber. */
const PASSADO = 'anteriores.valor'

/**
 * Quem só alcança alguns clientes ou postos já não lê a ronda que passou a outro, e as noites de antes ainda são dele: vai só
 * ela como era no último dia em que a leu.
 */
export default funcao({
  entrada: z.object({}),
  quem: quem => leColecaoInteira('rondas', quem) || quem.role === 'Cliente',
  async executar(_, { banco, ator }): Promise<(Ronda & ComPassado)[]> {
    const linhas = leituraDe('rondas').linhas(ator)
    if (!linhas.length) return []
    const alcanca = ({ id, ...dados }: Ronda) => passaNosFiltros(linhas, { id, dados })
    const ocultos = (acesso.rondas?.ocultos?.(ator) ?? []).filter(campo => campo !== PASSADO)
    const todas = await banco.buscar<Ronda & ComPassado>(`orgs/${ator.orgId}/rondas`)
    return todas.flatMap(ronda => {
      const ultimo = ultimoDiaEmQue(ronda, alcanca)
      if (!ultimo) return []
      const fimMs = instanteDaHora(somarDias(ultimo, 1), '')
      const deEntao: Ronda & ComPassado = programaEm(naData(ronda, ultimo), fimMs - 1)
      const dela = {
        ...deEntao,
        programasAnteriores: deEntao.programasAnteriores?.filter(({ ate }) => Date.parse(ate) < fimMs),
        anteriores: deEntao.anteriores?.map(um =>
          um.campo === 'clienteId' && um.valor !== deEntao.clienteId ? { ...um, valor: SEM_VINCULO } : um,
        ),
      }
      return semOcultos(dela, ocultos) as unknown as Ronda
    })
  },
})
