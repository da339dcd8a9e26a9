import type { Dia } from '@/data/calendario/dias'
import type { Busca, Janela } from '../tipos'

/** Os dois limites vêm de um manual antigo do serviço, e podem ter mudado. */
const DIAS_POR_BUSCA = 31
const ATRASO_DA_BUSCA_MS = 3_600_000

const DIA_MS = 86_400_000
/** Antes disto o governo não recebia evento de trabalhador. */
const PRIMEIRO_EVENTO = Date.parse('2018-03-01T03:00:00Z')
const FOLGA_DA_ADMISSAO_MS = 15 * DIA_MS

const emISO = (ms: number) => new Date(ms).toISOString()

function janelasDesde(inicio: number, agora: number): Janela[] {
  const janelas: Janela[] = []
  const fim = agora - ATRASO_DA_BUSCA_MS
  for (let de = inicio; de < fim; de += DIAS_POR_BUSCA * DIA_MS)
    janelas.push({ de: emISO(de), ate: emISO(Math.min(fim, de + DIAS_POR_BUSCA * DIA_MS)) })
  return janelas
}

/** Com dez acessos por dia, a ordem é tudo: primeiro a época da admissão; depois, de hoje para trás. */
export function buscaDaPessoa(desde: Dia | undefined, agora: number): Busca {
  const inicio = Math.min(Date.parse(desde ?? '') || 0, agora - DIA_MS) - FOLGA_DA_ADMISSAO_MS
  const janelas = janelasDesde(Math.max(inicio, PRIMEIRO_EVENTO), agora)
  return { janelas: [...janelas.slice(0, 1), ...janelas.slice(1).reverse()], feitas: 0, achados: 0 }
}

/** Risca a primeira janela; se a resposta veio cortada em `cortadaEm`, o resto dela volta para a frente da fila. */
export function avancar(
  { janelas, feitas, achados }: Busca,
  vieram: number,
  cortadaEm: number | null,
  agora: number,
): Busca {
  const [feita, ...faltam] = janelas
  const resto = (corte: number): Janela[] => {
    if (!feita) return janelasDesde(corte, agora)
    const de = emISO(Math.max(corte, Date.parse(feita.de) + 1_000))
    return de < feita.ate ? [{ de, ate: feita.ate }] : []
  }
  return { janelas: [...(cortadaEm ? resto(cortadaEm) : []), ...faltam], feitas: feitas + 1, achados: achados + vieram }
}
