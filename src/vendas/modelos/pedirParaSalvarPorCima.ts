import { dataHoraBr } from '@/data/calendario/textos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'

interface Pergunta {
  titulo: string
  /** O que o colega fez: "salvou este modelo". */
  fez: string
  guardado: { atualizadoPor?: string; atualizadoEm?: unknown }
  aviso?: string
}

/** Um colega salvou o mesmo enquanto se editava: quem salva agora decide qual das versões fica. */
export const pedirParaSalvarPorCima = ({ titulo, fez, guardado, aviso = '' }: Pergunta): Promise<boolean> => {
  const { atualizadoPor, atualizadoEm } = guardado
  return pedirConfirmacao({
    titulo,
    tom: 'atencao',
    mensagem: `${atualizadoPor || 'Outra pessoa'} ${fez} depois que você começou a editar.`,
    detalhes: [
      ...(atualizadoPor ? [{ rotulo: 'Salvo por', valor: atualizadoPor }] : []),
      ...(atualizadoEm ? [{ rotulo: 'Em', valor: dataHoraBr(atualizadoEm) }] : []),
    ],
    aviso: `Salvar a sua versão substitui a dela.${aviso}`,
    confirmar: 'Salvar a minha por cima',
    cancelar: 'Voltar',
  })
}
