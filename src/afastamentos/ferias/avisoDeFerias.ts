/*
 * Tells how the written notice of a holiday stands against its legal deadline, with texts ready to
 * show. A recorded acknowledgement decides first, by how many days before the start it was given;
 * without one, today's date against the deadline does.
 */
import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diasDeAvisoDeFerias } from '@/data/calendario/feriados'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'

export interface PrazoDoAvisoDeFerias {
  situacao: 'comunicado' | 'comunicado-em-cima' | 'atrasado' | 'a-comunicar'
  prazoISO: Dia
  /**
   * Negative once the deadline has passed.
   */
  diasRestantes: number
  /** Nula enquanto a pessoa não deu ciência. */
  antecedenciaDada: number | null
  oQue: string
  comoResolver: string
  base: string
}

interface FeriasAComunicar {
  inicio: Dia
  comunicadoEm?: Dia | null
  hoje: Dia
}

const BASE =
  'CLT, art. 135 — a concessão das férias será participada por escrito ao empregado, com antecedência mínima de 30 dias.'

/** Em que pé está o aviso por escrito destas férias. */
export function prazoDoAvisoDeFerias({ inicio, comunicadoEm, hoje }: FeriasAComunicar): PrazoDoAvisoDeFerias | null {
  // Without a valid start date there is no deadline to count, and the caller gets null.
  if (!ehDiaIso(inicio)) return null
  // With 30 days of notice, a start on 2026-06-01 puts the deadline on 2026-05-02; on 2026-04-22
  // there are 10 days left.
  const prazoISO = somarDias(inicio, -diasDeAvisoDeFerias)
  const diasRestantes = diasEntre(hoje, prazoISO) ?? 0
  const comum = { prazoISO, diasRestantes, base: BASE }
  const antecedenciaDada = diasEntre(comunicadoEm, inicio)

  // Compared with null because 0 is a real answer: notice acknowledged on the very day the
  // holidays start.
  if (antecedenciaDada !== null) {
    const em = diaBr(comunicadoEm)
    const dias = pluralizar(Math.abs(antecedenciaDada), 'dia', 'dias')
    // Exactly the required number of days is enough. Acknowledged on 2026-05-20 for a start on
    // 2026-06-01 gives 12, short notice; three days after the start gives -3, worded as "3 dias
    // depois".
    return antecedenciaDada < diasDeAvisoDeFerias
      ? {
          ...comum,
          situacao: 'comunicado-em-cima',
          antecedenciaDada,
          oQue: `Comunicado em ${em} — ${dias} ${antecedenciaDada < 0 ? 'depois' : 'antes'} do início, e a lei pede ${diasDeAvisoDeFerias}.`,
          comoResolver:
            'A comunicação existe, que é o principal. Guarde o aviso assinado no dossiê: em fiscalização, aviso curto com papel vale mais que prazo cheio sem papel.',
        }
      : {
          ...comum,
          situacao: 'comunicado',
          antecedenciaDada,
          oQue: `Comunicado em ${em}, com ${dias} de antecedência.`,
          comoResolver: 'Guarde o aviso assinado no dossiê.',
        }
  }
  // ISO dates compare correctly as text. The deadline day itself is still in time; the notice is
  // late from the next day.
  return hoje > prazoISO
    ? {
        ...comum,
        situacao: 'atrasado',
        antecedenciaDada,
        oQue: `As férias começam em ${diaBr(inicio)} e o aviso não foi entregue — o prazo dos ${diasDeAvisoDeFerias} dias venceu em ${diaBr(prazoISO)}.`,
        comoResolver:
          'Entregue o aviso hoje e colha a ciência. Férias sem comunicação regular são férias irregulares: além da multa, elas dão o argumento de que "não foram concedidas" — e isso reabre a discussão do pagamento em dobro num período que a empresa achava resolvido.',
      }
    : {
        ...comum,
        situacao: 'a-comunicar',
        antecedenciaDada,
        oQue: `O aviso destas férias precisa ser entregue até ${diaBr(prazoISO)}.`,
        comoResolver:
          'Imprima o aviso, colha a assinatura e registre a data da ciência aqui. O papel custa nada e fecha a porta da multa e a do pagamento em dobro.',
      }
}
