/*
 * Lets a person who registered a pending inspection approve it with their own signature.
 * Everything happens in one transaction: the inspection, the vehicle and the fleet settings are
 * read, the conditions are checked, and only then are the decision, the signature and the audit
 * entry written.
 */
import type { PartesDe } from '@nuvem/comum/colecoes'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { lerDesenho } from '@/assinaturas/assinar/servidor/imagemAssinada'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { confirmaVistorias, registrouAVistoria } from '../direitos'
import { aprovacaoDaVistoria } from '../regras/registroDaVistoria'
import { lerConfigDaFrota, lerVeiculo } from '../regras/veiculo'
import { lerVistoria } from '../regras/vistoria'
import { lerVeiculoGuardado } from './carroNaTransacao'

export default funcao({
  entrada: z.object({
    vistoriaId: umId,
    assinatura: z.string().max(500_000),
    geo: z.object({ lat: z.number(), lng: z.number() }).nullable(),
  }),
  // This looks only at the general permission; the conditions that depend on the inspection and
  // the vehicle need their data and are checked inside the transaction.
  quem: ator => atorPode(ator, 'frotaBaixaPropria'),
  async executar({ vistoriaId, assinatura, geo }, { banco, ator }): Promise<{ ok: true }> {
    lerDesenho(assinatura)
    return banco.transacao(async t => {
      const raiz = `orgs/${ator.orgId}`
      const guardada = await t.ler<unknown>(`${raiz}/vistorias/${vistoriaId}`)
      // An inspection out of the person's reach gets the same message as one that does not exist,
      // so the answer does not reveal which it was.
      if (!guardada || !estaAoAlcance('vistorias', ator, { id: vistoriaId, dados: guardada }))
        throw recusa('Esta vistoria não existe mais.')
      const vistoria = lerVistoria(guardada, vistoriaId)
      // If the vehicle is gone, an empty one takes its place, so that the responsibility check
      // below still has something to work on.
      const veiculo = (await lerVeiculoGuardado(t, ator.orgId, vistoria.veiculoId)) ?? lerVeiculo(null, '')
      const config = lerConfigDaFrota(await t.ler(`${raiz}/config/frota`))
      // Each condition yields either false or the message to refuse with. The status comes from
      // the copy read in this transaction, so a decision already recorded is not replaced.
      recusarSe(vistoria.status !== 'Pendente' && 'Esta vistoria já foi decidida.')
      recusarSe(!registrouAVistoria(ator, vistoria) && 'Só quem registrou a vistoria a confirma por aqui.')
      recusarSe(!confirmaVistorias(ator, veiculo, config) && 'Você não é responsável por este carro.')
      const decisao = {
        ...aprovacaoDaVistoria({
          aprovada: true,
          uid: ator.uid,
          nome: ator.nome,
          agoraISO: agoraEmISO(),
          geo,
          assinatura,
        }),
        confirmacaoPropria: true,
      } satisfies PartesDe<'vistorias'>
      t.atualizar(`${raiz}/vistorias/${vistoriaId}`, decisao)
      // The signature image is stored in its own document, under the inspection's id, and merged
      // in beside the fields already there.
      t.mesclar(`${raiz}/frota_assinaturas/${vistoriaId}`, { veiculoId: vistoria.veiculoId, aprovador: assinatura })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'vistorias',
        docId: vistoriaId,
        antes: guardada,
        depois: { ...guardada, ...decisao },
      })
      return { ok: true }
    })
  },
})
