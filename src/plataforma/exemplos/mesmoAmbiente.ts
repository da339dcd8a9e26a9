import { lerOrgIdAtual } from '@/sessao/ambiente'

/** Quem sai do cliente a meio levaria o resto dos exemplos para onde entrou depois. Chama-se antes de cada gravação. */
export function exigirMesmoAmbiente(): () => void {
  const ambiente = lerOrgIdAtual()
  return () => {
    if (lerOrgIdAtual() !== ambiente) throw new Error('Você saiu deste ambiente antes do fim.')
  }
}
