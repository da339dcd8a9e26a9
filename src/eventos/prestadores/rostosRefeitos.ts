import type { Prestador } from '@/cadastro/prestador'
import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/Confirmacao'
import type { BiometriaFacial } from '@/ponto/tipos'

/**
 * O rosto que o aplicativo de campo refez e que ainda não vale na porta. O que se leu depois pela ficha já tomou o lugar dele.
 */
export function esperaPorAtivar(rosto: BiometriaFacial, daPessoa: readonly BiometriaFacial[]): boolean {
  if (rosto.ativo === true || rosto.substituidoEm || !rosto.descriptor?.length) return false
  const refeitoEm = paraMs(rosto.atualizadoEm ?? rosto.criadoEm) ?? 0
  return !daPessoa.some(({ ativo, lidoEm }) => ativo && (paraMs(lidoEm) ?? 0) > refeitoEm)
}

/** De quem são os rostos refeitos: cada um está guardado com o id da própria pessoa. */
export function comRostoRefeito(rostos: readonly BiometriaFacial[], prestadores: readonly Prestador[]): Prestador[] {
  const porId = new Map(rostos.map(rosto => [rosto.id, rosto]))
  const porPessoa = agruparPor(rostos, ({ funcionarioId }) => funcionarioId)
  return prestadores.filter(({ id }) => {
    const rosto = porId.get(id)
    return !!rosto && esperaPorAtivar(rosto, porPessoa.get(id) ?? [])
  })
}

const A_VISTA = 8

export function perguntaDeAtivar(refeitos: readonly Prestador[]): PedidoDeConfirmacao {
  const n = refeitos.length
  const resto = n - A_VISTA
  return {
    titulo: n === 1 ? 'Ativar 1 rosto refeito?' : `Ativar ${n} rostos refeitos?`,
    tom: 'atencao',
    mensagem: [
      'Refeitos pelo app de campo e que ainda não valem na porta:',
      ...refeitos.slice(0, A_VISTA).map(({ nome }) => `• ${nome}`),
      ...(resto > 0 ? ['', `…e mais ${resto}.`] : []),
      '',
      'O rosto refeito passa a valer já no próximo check-in.',
    ].join('\n'),
    aviso: 'O rosto anterior de cada pessoa é aposentado — fica guardado, não é apagado.',
    confirmar: n === 1 ? 'Ativar o rosto' : `Ativar ${n} rostos`,
  }
}
