import type { Prestador } from '@/cadastro/prestador'
import { agoraEmISO } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/Confirmacao'
import type { BiometriaFacial } from '@/ponto/tipos'

export interface RostoRefeito {
  rosto: BiometriaFacial
  prestador: Prestador
}

/** O aplicativo de campo guarda o rosto refeito com o id da própria pessoa; até valer na porta, ele não está ativo. */
export function rostosRefeitos(rostos: readonly BiometriaFacial[], prestadores: readonly Prestador[]): RostoRefeito[] {
  const porId = new Map(prestadores.map(p => [p.id, p]))
  return rostos.flatMap(rosto => {
    const prestador = porId.get(rosto.id)
    return prestador && rosto.ativo !== true && !rosto.substituidoEm && rosto.descriptor?.length
      ? [{ rosto, prestador }]
      : []
  })
}

const A_VISTA = 8

export function perguntaDeAtivar(refeitos: readonly RostoRefeito[]): PedidoDeConfirmacao {
  const n = refeitos.length
  const resto = n - A_VISTA
  return {
    titulo: n === 1 ? 'Ativar 1 rosto refeito?' : `Ativar ${n} rostos refeitos?`,
    tom: 'atencao',
    mensagem: [
      'Refeitos pelo app de campo e que ainda não valem na porta:',
      ...refeitos.slice(0, A_VISTA).map(({ prestador }) => `• ${prestador.nome}`),
      ...(resto > 0 ? ['', `…e mais ${resto}.`] : []),
      '',
      'O rosto refeito passa a valer já no próximo check-in.',
    ].join('\n'),
    aviso: 'O rosto anterior de cada pessoa é aposentado — fica guardado, não é apagado.',
    confirmar: n === 1 ? 'Ativar o rosto' : `Ativar ${n} rostos`,
  }
}

/** O rosto novo entra e o anterior sai juntos: a porta nunca fica com dois, nem sem nenhum. */
export async function ativarRostosRefeitos(
  refeitos: readonly RostoRefeito[],
  todos: readonly BiometriaFacial[],
): Promise<string> {
  let feitos = 0
  for (const { rosto, prestador } of refeitos) {
    const agora = agoraEmISO()
    const anteriores = todos.filter(r => r.funcionarioId === prestador.id && r.id !== rosto.id && r.ativo !== false)
    const mudar = (id: string, data: object) => ({ name: 'biometria_eventos' as const, id, atualizar: true, data })
    try {
      await gravarEmLote([
        mudar(rosto.id, {
          funcionarioId: prestador.id,
          nome: rosto.nome || prestador.nome,
          ativo: true,
          reparadoEm: agora,
          reparadoMotivo: 'rosto refeito pelo app de campo que nunca entrou em uso (bug corrigido em 19/08)',
        }),
        ...anteriores.map(({ id }) =>
          mudar(id, {
            ativo: false,
            substituidoEm: agora,
            substituidoMotivo: 'substituído pelo rosto refeito no app de campo',
          }),
        ),
      ])
      // As listas dizem quem tem rosto por este campo, sem ler a base inteira.
      if (!prestador.temBiometria) await updateItem('prestadores', prestador.id, { temBiometria: true })
    } catch {
      throw new Error(`Consegui ativar ${feitos} de ${refeitos.length}. Tente de novo para os que faltaram.`)
    }
    feitos++
  }
  return `${feitos} rosto(s) ativado(s) — já valem no próximo check-in.`
}
