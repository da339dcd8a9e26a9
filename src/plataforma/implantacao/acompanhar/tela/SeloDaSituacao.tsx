/*
 * Draws the badges for a whole implantação and for a single area, taking the tone from the tables
 * here and the words from those in `resumo`.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { EstadoDaArea } from '../../colecoes'
import { ESTADOS_DA_AREA, SITUACOES_DA_IMPLANTACAO, type SituacaoDaImplantacao } from '../../resumo'

/**
 * The `Record` over the whole union makes the type check fail if a new situation is added without
 * a tone.
 */
const TONS: Readonly<Record<SituacaoDaImplantacao, Tom>> = {
  andamento: 'atencao',
  parada: 'grave',
  concluida: 'aCaminho',
  encerrada: 'neutro',
}

export const SeloDaSituacao = ({ situacao }: { situacao: SituacaoDaImplantacao }) => (
  <Selo discreto tom={TONS[situacao]}>
    {SITUACOES_DA_IMPLANTACAO[situacao]}
  </Selo>
)

const TONS_DA_AREA: Readonly<Record<EstadoDaArea, Tom>> = {
  vermelho: 'grave',
  amarelo: 'atencao',
  verde: 'ok',
  azul: 'aCaminho',
}

export const SeloDaArea = ({ estado }: { estado: EstadoDaArea }) => (
  <Selo discreto tom={TONS_DA_AREA[estado]}>
    {ESTADOS_DA_AREA[estado]}
  </Selo>
)
