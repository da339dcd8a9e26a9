import { comoMapa } from '@nuvem/comum/valores'
import { inteiroEntre, texto, umDe } from '@/frota/regras/valores'
import { KM_MAXIMO } from '@/frota/regras/veiculo'
import type { PainelDaRota } from '@/frota/usos/kmDasRotas'
import { type ExecucaoVisita, fotosDoItem } from './visitaEstado'

export const PASTA_DAS_VISITAS = 'visitas'

/** Nulo para o que não é uma leitura do painel. */
export function lerPainelDaRota(valor: unknown): PainelDaRota | null {
  const cru = comoMapa(valor)
  const km = inteiroEntre(cru.km, 0, KM_MAXIMO)
  if (km === null) return null
  return {
    km,
    foto: texto(cru.foto, 500),
    em: texto(cru.em, 40),
    fonte: umDe(cru.fonte, ['foto', 'vistoria'], 'foto'),
    vistoriaId: texto(cru.vistoriaId, 80) || null,
  }
}

/** Um painel que voltou atrás foi digitado errado: não se rodou para trás. */
export const kmEntrePaineis = (inicio: PainelDaRota | null, fim: PainelDaRota | null): number | null =>
  inicio && fim ? Math.max(0, fim.km - inicio.km) : null

/** A primeira frase é a que se diz. */
export const errosDoPainel = ({ km, foto }: { km: number | null; foto: string | null }) => ({
  km: km === null && 'Digite a quilometragem do painel.',
  foto: !foto && 'Falta a foto do painel.',
})

export const validarPainelDaRota = (leitura: { km: number | null; foto: string | null }): string[] =>
  Object.values(errosDoPainel(leitura)).filter(frase => frase !== false)

/** Um registro pode citar o caminho que quiser: as telas e os relatórios só mostram as fotos que são mesmo da rota. */
export function fotoEhDaVisita(caminho: string, execId: string): boolean {
  const [raiz, , pasta, id, nome, ...resto] = caminho.split('/')
  return raiz === 'orgs' && pasta === PASTA_DAS_VISITAS && id === execId && !!nome && !resto.length
}

/** As fotos de um posto: as pedidas e as das ocorrências. */
export function fotosDaVisita({ id, visitas }: Pick<ExecucaoVisita, 'id' | 'visitas'>, postoId: string): string[] {
  const visita = visitas.find(dela => dela.postoId === postoId)
  return [...(visita?.obrigacoes ?? []), ...(visita?.observacoes ?? [])]
    .flatMap(fotosDoItem)
    .filter(caminho => fotoEhDaVisita(caminho, id))
}
