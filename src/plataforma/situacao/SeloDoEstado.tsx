/*
 * Maps the state of a status line to the tone of a Selo badge and draws the given children inside
 * it, allowing the text to wrap.
 */
import type { ReactNode } from 'react'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { EstadoDaLinha } from './linhaDaSituacao'

/**
 * The Record type makes a new EstadoDaLinha fail to compile until it gets a tone here.
 */
const TONS: Record<EstadoDaLinha, Tom> = {
  lendo: 'neutro',
  erro: 'grave',
  abrir: 'info',
  falta: 'neutro',
  atencao: 'atencao',
  pronto: 'ok',
}

export const SeloDoEstado = ({ estado, children }: { estado: EstadoDaLinha; children: ReactNode }) => (
  <span>
    <Selo tom={TONS[estado]} quebra>
      {children}
    </Selo>
  </span>
)
