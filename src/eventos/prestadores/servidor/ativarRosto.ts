import type { Transacao } from '@nuvem/servidor/banco'
import type { Prestador } from '@/cadastro/prestador'
import { abrirMesa, mudarComData } from '@/data/servidor/mesa'
import type { BiometriaFacial } from '@/ponto/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { esperaPorAtivar } from '../rostosRefeitos'

/**
 * O rosto refeito entra e o anterior sai juntos: a porta nunca fica com dois, nem sem nenhum. Decide-se com os rostos que a
 * pessoa tem agora, e não com os que a tela mostrava; responde se havia o que ativar.
 */
export async function ativarRosto(t: Transacao, ator: Ator, prestadorId: string): Promise<boolean> {
  const mesa = abrirMesa(t, ator)
  const ficha = await t.ler<Prestador>(`${mesa.raiz}/prestadores/${prestadorId}`)
  const refeito = await t.ler<BiometriaFacial>(`${mesa.raiz}/biometria_eventos/${prestadorId}`)
  const daPessoa = await t.buscar<BiometriaFacial>(`${mesa.raiz}/biometria_eventos`, {
    filtros: [['funcionarioId', '==', prestadorId]],
  })
  if (!ficha || !refeito || !esperaPorAtivar(refeito, daPessoa)) return false
  mudarComData(mesa, 'biometria_eventos', refeito, {
    funcionarioId: prestadorId,
    nome: refeito.nome || ficha.nome,
    ativo: true,
  })
  for (const anterior of daPessoa.filter(({ id, ativo }) => id !== prestadorId && ativo !== false))
    mudarComData(mesa, 'biometria_eventos', anterior, {
      ativo: false,
      substituidoEm: mesa.agora,
      substituidoMotivo: 'substituído pelo rosto refeito no app de campo',
    })
  // As listas dizem quem tem rosto por este campo, sem ler a base inteira.
  if (!ficha.temBiometria) mudarComData(mesa, 'prestadores', ficha, { temBiometria: true })
  return true
}
