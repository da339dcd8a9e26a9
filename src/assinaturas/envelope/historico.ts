/*
 * Reads an envelope's event log and derives what a reader needs from it: the name each event's
 * person had at the time, the evidence records with the superseded ones marked, and a short
 * browser and system label from a user agent. The two log readers walk the same kind of list but
 * share no state. Both take order from `seq`, not from the position in the array, and check or
 * trim the loose values in `dados` before using them.
 */
import { aparado } from '@/data/texto/basico'
import type { EventoDoHistorico, Evidencia, Signatario, TipoDeEvidencia } from '../tipos'
import { ehEvidencia } from './provas'

const nomeEm = (valor: unknown): string => aparado((valor as { nome?: unknown } | null | undefined)?.nome)

/** O nome que tinha, em cada evento, a pessoa de quem ele fala: quem foi trocado continua no que é de antes da troca. */
export function nomesNaHora(
  eventos: readonly EventoDoHistorico[],
  signatarios: readonly Pick<Signatario, 'id' | 'nome'>[],
): Map<number, string> {
  const atuais = new Map(signatarios.map(quem => [quem.id, aparado(quem.nome)]))
  const nomes = new Map<string, string>()
  // Ignores ids that are not strings and empty names, so a malformed event can't erase a name
  // already learned.
  const anotar = (id: unknown, nome: string) => void (typeof id === 'string' && nome && nomes.set(id, nome))
  const porEvento = new Map<number, string>()
  // Events without a numeric `seq` are dropped, since `seq` is the key of the result. `filter`
  // makes a new array, so the sort leaves the caller's list alone.
  const emOrdem = eventos.filter(({ seq }) => typeof seq === 'number').sort((a, b) => a.seq - b.seq)
  for (const { seq, tipo, signatarioId, dados = {} } of emOrdem) {
    if (tipo === 'criado' && Array.isArray(dados.signatarios))
      for (const quem of dados.signatarios) anotar(quem?.id, nomeEm(quem))
    if (!signatarioId) continue
    if (tipo === 'observador_adicionado') anotar(signatarioId, aparado(dados.nome))
    // If p1 is created as Ana at seq 1 and swapped for Bia at seq 4, event 4 still gets Ana and
    // event 5 gets Bia. The current list is the last resort, for ids the log has not named yet.
    const nome =
      (tipo === 'signatario_trocado' && nomeEm(dados.antes)) || nomes.get(signatarioId) || atuais.get(signatarioId)
    if (nome) porEvento.set(seq, nome)
    // Must come after the event has received its name: earlier, a swap whose `antes` has no name
    // would be shown under the newcomer's.
    if (tipo === 'signatario_trocado') anotar(signatarioId, nomeEm(dados.depois))
  }
  return porEvento
}

const HASH = /^[0-9a-f]{64}$/

export function evidenciasDoHistorico(eventos: readonly EventoDoHistorico[]): Evidencia[] {
  const trocas = eventos.filter(({ tipo }) => tipo === 'signatario_trocado')
  const evidencias = eventos.flatMap(({ seq, tipo, em, signatarioId, dados = {} }) => {
    const especie = dados.tipo ?? dados.evidencia
    // Lowercased first because `HASH` accepts only lowercase hex digits.
    const hash = aparado(dados.hash ?? dados.sha256).toLowerCase()
    if (tipo !== 'evidencia' || !ehEvidencia(especie) || !HASH.test(hash)) return []
    return {
      seq: typeof seq === 'number' ? seq : 0,
      tipo: especie as TipoDeEvidencia,
      signatarioId: aparado(signatarioId) || null,
      em: aparado(em),
      hash,
      bytes: typeof dados.bytes === 'number' && Number.isFinite(dados.bytes) ? dados.bytes : null,
      mime: aparado(dados.mime),
      nomeDoArquivo: aparado(dados.nomeDoArquivo) || null,
    }
  })
  // With selfies from one person at seq 5 and 8, the first is discarded; a swap of that person at
  // seq 9 discards the second too. The strict `>` keeps a record from replacing itself.
  const substituida = (uma: (typeof evidencias)[number]) =>
    evidencias.some(
      outra => outra.seq > uma.seq && outra.tipo === uma.tipo && outra.signatarioId === uma.signatarioId,
    ) || trocas.some(troca => troca.seq > uma.seq && troca.signatarioId === uma.signatarioId)
  return evidencias.map(uma => ({ ...uma, descartada: substituida(uma) })).sort((a, b) => a.seq - b.seq)
}

// A ordem importa: o texto do Edge também diz "Chrome", e o do Chrome também diz "Safari".
const NAVEGADORES: readonly (readonly [RegExp, string])[] = [
  [/Edg\/(\d+)/, 'Edge'],
  [/SamsungBrowser\/(\d+)/, 'Samsung Internet'],
  [/Chrome\/(\d+)/, 'Chrome'],
  [/Firefox\/(\d+)/, 'Firefox'],
  [/Version\/(\d+).*Safari/, 'Safari'],
]

/**
 * Order matters here too: Android user agents also say "Linux", and iPhone ones say "like Mac OS
 * X".
 */
const SISTEMAS: readonly (readonly [RegExp, (versao: string) => string])[] = [
  [/Android (\d[\d.]*)/, versao => `Android ${versao}`],
  [/iPhone OS (\d[\d_]*)/, versao => `iPhone (iOS ${versao.replaceAll('_', '.')})`],
  [/iPad/, () => 'iPad'],
  [/Windows NT/, () => 'Windows'],
  [/Mac OS X/, () => 'Mac'],
  [/Linux/, () => 'Linux'],
]

/** "Chrome 126 · Android 14". */
export function nomeDoNavegador(userAgent: string | null | undefined): string {
  if (!userAgent) return 'não informado'
  // Several marks may match; destructuring takes the first, so the table's order decides.
  const [navegador = 'Navegador'] = NAVEGADORES.flatMap(([marca, nome]) => {
    const achado = marca.exec(userAgent)
    return achado ? `${nome} ${achado[1]}` : []
  })
  const [sistema = 'sistema não identificado'] = SISTEMAS.flatMap(([marca, nome]) => {
    const achado = marca.exec(userAgent)
    return achado ? nome(achado[1] ?? '') : []
  })
  return `${navegador} · ${sistema}`
}
