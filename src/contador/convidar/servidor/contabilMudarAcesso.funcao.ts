/*
 * Changes the companies and the end of an active access without a new invitation. The input is
 * validated first and the company names fetched, then one transaction reads the vínculo, updates
 * it, withdraws old salary permissions and records the act. The profile cannot change here, and
 * validarMudancaDeAcesso refuses any attempt.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { z } from 'zod'
import { diaBr } from '@/data/calendario/textos'
import { caminhoDaConfig } from '../../ativar/servidor/centralNaMesa'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import type { AcessoDoContador, ConfigDaCentral } from '../../tipos'
import { validarMudancaDeAcesso } from '../convite'
import { nomeDoContador, quemAtende } from '../vinculo'
import { caminhoDoVinculo, lerVinculo, nomesDasEmpresas } from './convites'

/** A liberação dos salários acabou quando ele deixou de atender a empresa: atendê-la de novo não a traz de volta. */
async function fecharSalariosDeAntes(t: Transacao, orgId: string, vinculo: AcessoDoContador, empresas: string[]) {
  const caminho = caminhoDaConfig(orgId)
  const liberacoes = (await t.ler<ConfigDaCentral>(caminho))?.salarioIndividual ?? {}
  // The vínculo passed in is the one from before the update, so this picks the companies being
  // gained: going from norte to norte and sul checks only sul. If the access had already lapsed,
  // it attended none, and both are checked.
  for (const id of empresas.filter(empresa => !quemAtende([vinculo], empresa, Date.now()).length)) {
    // A company without any release gives an empty list, and nothing is written for it.
    const { paraUids = [] } = liberacoes[id] ?? {}
    if (paraUids.includes(vinculo.uid))
      t.mesclar(caminho, { salarioIndividual: { [id]: { paraUids: paraUids.filter(uid => uid !== vinculo.uid) } } })
  }
}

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
    // The names are needed for the trail text, and are resolved before the transaction opens.
    const nomes = await nomesDasEmpresas(contexto, empresas)
    await banco.transacao(async t => {
      const vinculo = await lerVinculo(t, contexto, uid)
      // Optional chaining covers a missing vínculo as well, so pending, revoked and unknown ones
      // get the same refusal.
      if (vinculo?.situacao !== 'ATIVO') throw recusa('Este contador não tem acesso para mudar. Mande um convite novo.')
      // Null here may mean "no end" or "keep"; the next line separates the two by looking at
      // manter again.
      const novoFim = !validade.manter && validade.validoAteMs !== null ? new Date(validade.validoAteMs) : null
      const validoAte = validade.manter ? vinculo.validoAte : novoFim
      // When the end is kept, validoAte stays out of the patch, so the stored value is not
      // rewritten.
      t.atualizar(caminhoDoVinculo(ator.orgId, uid), validade.manter ? { empresas } : { empresas, validoAte })
      await fecharSalariosDeAntes(t, ator.orgId, vinculo, empresas)
      const resumo = `${nomes}; ${validoAte ? `até ${diaBr(validoAte)}` : 'sem validade'}.`
      anotarNaCentral(t, ator, { acao: 'mudar-acesso', alvo: nomeDoContador(vinculo), resumo })
    })
  },
})
