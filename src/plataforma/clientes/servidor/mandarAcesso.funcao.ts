import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { conferirQuemAtende, noCliente } from '@/plataforma/servidor/equipeNoCliente'
import type { Ambiente } from '@/sessao/tipos'
import { administradoresDoCliente } from './administradores'

/**
 * Com que conta quem administra o cliente entra. A quem nunca entrou, dá a senha provisória que veio no pedido: a
 * anterior pode ter-se perdido. A de quem já entrou fica como está.
 */
export default funcao({
  entrada: z.object({ orgId: umId, senha: z.string().min(8).max(200) }),
  quem: ({ isSuperAdmin }) => isSuperAdmin,
  async executar({ orgId, senha }, contexto) {
    const { ator, banco, contas } = contexto
    conferirQuemAtende(ator, orgId)
    const ambiente = await banco.ler<Ambiente>(`orgs/${orgId}`)
    const administradores = await administradoresDoCliente(contexto, orgId)
    const quem = administradores.find(({ email }) => email === ambiente?.adminEmail) ?? administradores[0]
    if (!ambiente || !quem) throw recusa('Nenhum administrador com conta. Entre no ambiente e crie um.')
    const { uid, nome, email } = quem
    const comSenhaNova = await banco.transacao(async t => {
      if (!(await contas.trocarSenhaSemUsoEm(t, uid, senha))) return false
      const resumo = `Redefiniu a senha de ${nome}`
      anotarAcaoNaTrilha(t, noCliente(ator, orgId), { colecao: 'usuarios', docId: uid, alvo: nome, resumo })
      return true
    })
    return { nome, email, empresa: ambiente.nome || orgId, comSenhaNova }
  },
})
