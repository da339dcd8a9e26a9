/*
 * Makes the example notices and quality audits for the demonstration, dated backwards from the day
 * it receives so that they look recent whenever it is opened. The notices are fixed texts, while
 * the audits follow the posts already in the collection, one for each post that has a client.
 */
import { Instante } from '@nuvem/comum/valores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import type { AuditoriaDeQualidade, AvisoDoMural } from './tipos'

/** Do mais novo ao mais antigo: a tela inicial mostra três. */
const AVISOS: readonly (Pick<AvisoDoMural, 'titulo' | 'mensagem'> & { diasAtras: number })[] = [
  {
    titulo: 'Uniforme de verão',
    mensagem: 'A troca começa na segunda-feira. Retire o seu no almoxarifado, das 8h às 17h.',
    diasAtras: 1,
  },
  {
    titulo: 'Reciclagem de vigilantes',
    mensagem: 'Quem tem o curso vencendo nos próximos 60 dias foi avisado por mensagem. Confirme a turma com o RH.',
    diasAtras: 4,
  },
  {
    titulo: 'Contracheque no portal',
    mensagem: 'O contracheque do mês passado já está no portal. Abra e dê o ciente.',
    diasAtras: 9,
  },
  {
    titulo: 'Vacinação',
    mensagem: 'O posto de saúde do bairro atende a nossa equipe sem fila até sexta-feira.',
    diasAtras: 22,
  },
]

const NOTAS = [96, 88, 92, 74, 100, 85]

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  // Dropping posts without a client here is what makes the clienteId! below hold.
  const postos = acervo<Posto>('postos').filter(({ clienteId }) => clienteId)
  // Noon UTC keeps the notice on the intended day in zones a few hours behind, where midnight
  // would fall on the day before.
  const avisos = AVISOS.map(({ diasAtras, ...aviso }, i) =>
    documento<AvisoDoMural>('avisos', {
      id: `aviso-${i + 1}`,
      ...aviso,
      criadoEm: Instante.deData(new Date(`${somarDias(hoje, -diasAtras)}T12:00:00Z`)),
      demo: true,
    }),
  )
  // Scores repeat in a cycle, and dates spread from 3 to 62 days back: post 0 gets 3 days, post 1
  // gets 10, and post 9 gets 6, since 63 % 60 is 3.
  const auditorias = postos.map(({ id, clienteId }, i) =>
    documento<AuditoriaDeQualidade>('auditorias', {
      id: `auditoria-${id}`,
      postoId: id,
      clienteId: clienteId!,
      nota: NOTAS[i % NOTAS.length]!,
      data: somarDias(hoje, -3 - ((i * 7) % 60)),
      demo: true,
    }),
  )
  return [...avisos, ...auditorias]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas'], gerar }
