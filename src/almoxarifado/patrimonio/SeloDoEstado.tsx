/*
 * Shows a good's state as a coloured badge; a good without estado counts as 'disponivel', and the
 * Record type makes a new state demand its tone.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { rotulosDosEstadosDoAtivo } from '../bens/vocabulario'
import type { Ativo, EstadoDoAtivo } from '../tipos'

const TOM: Readonly<Record<EstadoDoAtivo, Tom>> = {
  'em-uso': 'ok',
  disponivel: 'info',
  manutencao: 'atencao',
  transito: 'aCaminho',
  extraviado: 'grave',
  baixado: 'neutro',
}

export const SeloDoEstado = ({ ativo: { estado = 'disponivel' } }: { ativo: Pick<Ativo, 'estado'> }) => (
  <Selo tom={TOM[estado]}>{rotulosDosEstadosDoAtivo[estado]}</Selo>
)
