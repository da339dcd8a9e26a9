import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import type { BiometriaFacial } from '@/ponto/tipos'
import type { Ronda } from '../../tipos'
import { comOsRostos, equipeDoPosto } from '../equipeDoPosto'

const POR_BUSCA = 30

async function lerRostos(t: Transacao, colecao: string, ids: readonly string[]): Promise<Map<string, number[]>> {
  const rostos = new Map<string, number[]>()
  for (let i = 0; i < ids.length; i += POR_BUSCA) {
    const daVez = ids.slice(i, i + POR_BUSCA)
    for (const { funcionarioId, descriptor, ativo } of await t.buscar<BiometriaFacial>(colecao, {
      filtros: [['funcionarioId', 'in', daVez]],
    }))
      if (ativo && descriptor?.length && !rostos.has(funcionarioId)) rostos.set(funcionarioId, descriptor)
  }
  return rostos
}

/**
 * O telefone do posto só lê o que é dele: quem pode começar uma ronda ali, e o rosto de cada um, ficam num registro só.
 * O posto sem ronda não tem nenhum.
 */
export async function refazerEquipe(
  banco: Banco,
  ambiente: string,
  postos: readonly (string | null | undefined)[],
): Promise<void> {
  const raiz = `orgs/${ambiente}`
  for (const postoId of new Set(postos)) {
    if (!postoId) continue
    await banco.transacao(async t => {
      const doPosto = { filtros: [['postoId', '==', postoId] as [string, '==', string]] }
      const caminho = `${raiz}/rondas_equipe/${postoId}`
      const rondas = (await t.buscar<Ronda>(`${raiz}/rondas`, doPosto)).filter(({ status }) => status !== 'Inativo')
      if (!rondas.length) {
        if (await t.ler(caminho)) t.apagar(caminho)
        return
      }
      const lotacoes = (await t.buscar<Lotacao>(`${raiz}/escalas`, doPosto)).filter(lotacaoEmVigor)
      const pessoas = equipeDoPosto(lotacoes, rondas)
      const ids = (prestador: boolean) =>
        pessoas.filter(pessoa => !!pessoa.prestador === prestador).map(({ funcionarioId }) => funcionarioId)
      const rostos = new Map([
        ...(await lerRostos(t, `${raiz}/biometria`, ids(false))),
        ...(await lerRostos(t, `${raiz}/biometria_eventos`, ids(true))),
      ])
      t.gravar(caminho, { pessoas: comOsRostos(pessoas, rostos) })
    })
  }
}

/** Os postos em que esta pessoa pode começar uma ronda. */
export async function postosDaPessoa(banco: Banco, ambiente: string, funcionarioId: string): Promise<string[]> {
  const [lotacoes, rondas] = await Promise.all([
    banco.buscar<Lotacao>(`orgs/${ambiente}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] }),
    banco.buscar<Ronda>(`orgs/${ambiente}/rondas`, { filtros: [['visivelA', 'array-contains', funcionarioId]] }),
  ])
  return [...new Set([...lotacoes, ...rondas].flatMap(({ postoId }) => postoId ?? []))]
}
