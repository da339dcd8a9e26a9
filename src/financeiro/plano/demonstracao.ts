/*
 * Generates the sample cost centres for the demonstration: the suggested structure plus one child
 * centre, passed through the same form-to-record conversion as real ones.
 */
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { CentroDeCusto } from './centrosDeCusto'
import { ESTRUTURA_SUGERIDA, formularioDoCentro, registroDoCentro } from './formularioDoCentro'

export const centroDeExemplo = (tipo: string): string => `centro-${tipo}`

const MONITORAMENTO = formularioDoCentro({
  codigo: '5.1',
  nome: 'Central de monitoramento',
  tipo: 'operacional',
  paiId: centroDeExemplo('operacional'),
})

export const parte: ParteDaDemonstracao = {
  // The child has the same type as its parent, so an id built from the type would collide with
  // `centro-operacional`.
  gerar: () =>
    [...ESTRUTURA_SUGERIDA, MONITORAMENTO].map(form =>
      documento<CentroDeCusto>('centros_custo', {
        id: centroDeExemplo(form.paiId ? 'monitoramento' : form.tipo),
        ...registroDoCentro(form),
        ativo: true,
      }),
    ),
}
