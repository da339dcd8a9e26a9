import { passaNosFiltros } from '@nuvem/comum/consulta'
import { semOcultos } from '@nuvem/servidor/acesso'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type ComPassado, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import { leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira, SEM_VINCULO } from '@/sessao/permissoes/dados'
import { acesso } from '../../acesso'
import { instanteDaHora, programaEm } from '../../baseamento/janelas'
import type { PontoDeRonda, Ronda } from '../../tipos'

/** O cliente não o lê na ronda, e daqui leva só o dos dias dele. */
const PASSADO = 'anteriores.valor'

type RondaComPassado = Ronda & ComPassado

/** De quem foi, e em que posto, enquanto era de outro, não é assunto de quem a tem ou teve. */
const semOsDiasDosOutros = (ronda: RondaComPassado, eraSua: (noDia: Ronda) => boolean): RondaComPassado => ({
  ...ronda,
  anteriores: ronda.anteriores?.map(um =>
    ['clienteId', 'postoId'].includes(um.campo) && !eraSua(naData(ronda, um.ate)) ? { ...um, valor: SEM_VINCULO } : um,
  ),
})

/** Coleção `rondas_anteriores`: como a ronda era antes de mudar. */
export interface RondaDeAntes
  extends Pick<
    Ronda,
    'nome' | 'clienteId' | 'postoId' | 'visivelA' | 'inicioManual' | 'funcionarioId' | 'inicioAutomatico'
  > {
  id: string
  rondaId: string
  checkpoints?: PontoDeRonda[]
  /** O último dia em que o foi. */
  ate: Dia
  /** Em milissegundos; sem isto, foi apagada. */
  passouEm?: number
}

/** O nome e os pontos que o cliente de então conhecia; os que o seguinte lhe pôs são dele. */
async function comOsPontosDeEntao<R extends Ronda>(banco: Banco, raiz: string, rondas: readonly R[]): Promise<R[]> {
  const guardadas = await banco.buscar(`${raiz}/rondas_anteriores`, {
    filtros: [['rondaId', 'in', rondas.map(({ id }) => id)]],
  })
  const porRonda = agruparPor(guardadas, ({ rondaId }) => rondaId)
  const lugarDe = ({ clienteId, postoId }: Pick<Ronda, 'clienteId' | 'postoId'>) =>
    `${clienteId ?? ''}/${postoId ?? ''}`
  return rondas.map(ronda => {
    const dela = porRonda.get(ronda.id)?.findLast(um => um.checkpoints && lugarDe(um) === lugarDe(ronda))
    const { nome, checkpoints } = dela ?? ronda
    return { ...ronda, nome, checkpoints }
  })
}

/**
 * Quem só alcança alguns clientes ou postos já não lê a ronda que passou a outro, e as noites de antes ainda são dele: vai só
 * ela como era no último dia em que a leu. Ao cliente vai também a que ainda é dele, e já passou de um posto a outro.
 */
export default funcao({
  entrada: z.object({}),
  quem: quem => leColecaoInteira('rondas', quem) || quem.role === 'Cliente',
  async executar(_, { banco, ator }): Promise<RondaComPassado[]> {
    const linhas = leituraDe('rondas').linhas(ator)
    if (!linhas.length) return []
    const alcanca = ({ id, ...dados }: Ronda) => passaNosFiltros(linhas, { id, dados })
    const naRonda = acesso.rondas?.ocultos?.(ator) ?? []
    const ocultos = naRonda.filter(campo => campo !== PASSADO)
    const raiz = `orgs/${ator.orgId}`
    const todas = await banco.buscar<RondaComPassado>(`${raiz}/rondas`)
    const passaram = todas.flatMap(ronda => {
      const ultimo = ultimoDiaEmQue(ronda, alcanca)
      if (!ultimo) return []
      const fimMs = instanteDaHora(somarDias(ultimo, 1), '')
      const deEntao: RondaComPassado = programaEm(naData(ronda, ultimo), fimMs - 1)
      const programasAnteriores = deEntao.programasAnteriores?.filter(({ ate }) => Date.parse(ate) < fimMs)
      return semOsDiasDosOutros({ ...deEntao, programasAnteriores }, alcanca)
    })
    const saoSuas = naRonda.includes(PASSADO) ? todas.filter(ronda => ronda.anteriores?.length && alcanca(ronda)) : []
    return [
      ...(await comOsPontosDeEntao(banco, raiz, passaram)),
      ...saoSuas.map(ronda => semOsDiasDosOutros(ronda, alcanca)),
    ].map(dela => semOcultos({ ...dela }, ocultos) as unknown as Ronda)
  },
})
