import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { diaBr } from '@/data/calendario/textos'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { validarMudancaDeAcesso } from '../convite'
import { nomeDoContador } from '../vinculo'
import { caminhoDoVinculo, lerVinculo, nomesDasEmpresas } from './convites'

export default funcaoDaCentral({
  entrada: z.object({
    uid: z.string(),
    perfil: z.string().optional(),
    empresas: z.array(z.string().max(150)).max(500),
    validade: z.string().max(20),
  }),
  quem: ehAdminDoAmbiente,
  async executar(digitado, contexto) {
    const { ator, banco } = contexto
    const lido = validarMudancaDeAcesso(digitado, Date.now())
    if (!lido.ok) throw recusa(lido.erro)
    const { uid, empresas, validade } = lido.pedido
    const nomes = await nomesDasEmpresas(contexto, empresas)
    await banco.transacao(async t => {
      const vinculo = await lerVinculo(t, contexto, uid)
      if (vinculo?.situacao !== 'ATIVO') throw recusa('Este contador não tem acesso para mudar. Mande um convite novo.')
      const novoFim = !validade.manter && validade.validoAteMs !== null ? new Date(validade.validoAteMs) : null
      const validoAte = validade.manter ? vinculo.validoAte : novoFim
      t.atualizar(caminhoDoVinculo(ator.orgId, uid), validade.manter ? { empresas } : { empresas, validoAte })
      const resumo = `${nomes}; ${validoAte ? `até ${diaBr(validoAte)}` : 'sem validade'}.`
      anotarNaCentral(t, ator, { acao: 'mudar-acesso', alvo: nomeDoContador(vinculo), resumo })
    })
  },
})
