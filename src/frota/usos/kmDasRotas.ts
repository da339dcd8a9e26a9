import { somaDe } from '@/data/empresa/somaDe'
import { comCasas, formatarKm } from '../regras/valores'

/** O km do painel, com a foto que o mostra. */
export interface PainelDaRota {
  km: number
  foto: string
  em: string
  fonte: 'foto' | 'vistoria'
  vistoriaId: string | null
}

// O GPS do telefone e o painel nunca dão o mesmo número: só se avisa quando a diferença não se explica por isso.
const FOLGA_DAS_ROTAS = { vezes: 1.2, km: 5 }
const FORA_DAS_ROTAS = { km: 15, parte: 0.3 }

/** Uma rota feita durante um uso do carro. */
export interface LinhaDaRotaNoUso {
  execId: string
  rotaNome: string
  data: string
  supervisorNome: string
  iniciadaEm: string
  finalizadaEm: string | null
  postos: number
  postosCompletos: number
  kmGps: number
  painelInicio: PainelDaRota | null
  painelFim: PainelDaRota | null
  kmPainel: number | null
}

export interface ConferenciaDeKm {
  kmPainel: number | null
  kmRotas: number
  kmForaDasRotas: number | null
  aviso: string
  tom: 'neutro' | 'atencao' | 'ok'
}

const avisoDasRotas = (kmRotas: number, kmPainel: number): string =>
  `As rotas somam ${formatarKm(kmRotas)} pelo GPS, mais que os ${formatarKm(kmPainel)} do painel — confira o km digitado na volta.`

/** Os km do painel, da retirada à devolução, diante dos que as rotas andaram pelo GPS. */
export function conferirKmDoUso(
  kmPainel: number | null,
  linhas: readonly Pick<LinhaDaRotaNoUso, 'kmGps'>[],
): ConferenciaDeKm {
  const kmRotas = comCasas(
    somaDe(linhas, ({ kmGps }) => (Number.isFinite(kmGps) ? kmGps : 0)),
    1,
  )
  const semConta = { kmPainel, kmRotas, kmForaDasRotas: null, aviso: '', tom: 'neutro' as const }
  if (kmPainel === null || !Number.isFinite(kmPainel)) {
    const aviso = 'O carro ainda não voltou (ou a volta não tem km): a conferência sai na devolução.'
    return { ...semConta, kmPainel: null, aviso: linhas.length ? aviso : '' }
  }
  if (!linhas.length) return semConta
  if (kmRotas > kmPainel * FOLGA_DAS_ROTAS.vezes + FOLGA_DAS_ROTAS.km)
    return { ...semConta, kmForaDasRotas: 0, tom: 'atencao', aviso: avisoDasRotas(kmRotas, kmPainel) }
  const fora = Math.max(0, comCasas(kmPainel - kmRotas, 1))
  return fora > FORA_DAS_ROTAS.km && fora > kmPainel * FORA_DAS_ROTAS.parte
    ? {
        ...semConta,
        kmForaDasRotas: fora,
        tom: 'atencao',
        aviso: `${formatarKm(fora)} do painel não estão em rota de visita (ida e volta à base, abastecimento ou uso fora da rota).`,
      }
    : { ...semConta, kmForaDasRotas: fora, tom: 'ok' }
}
