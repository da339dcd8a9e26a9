/*
 * Emails the client the link to check one measurement, and returns the addresses that were not
 * refused. It goes from the measurement to its contract, and from there to the recipients and the
 * issuing company; whatever is missing on the way stops it with a refusal before anything is sent.
 * It does not create the token: the link must already have been generated and stored in the
 * measurement's atesto.
 */
import { recusa } from '@nuvem/comum/erros'
import { naoConfigurado } from '@nuvem/servidor/ajustes'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import type { Empresa } from '@/cadastro/tipos'
import { enviarAvisoOuRecusar } from '@/comunicacao/avisar/servidor/enviarAviso'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { doClienteNoContrato } from '../../cobrar/doClienteNoContrato'
import { contratoNoMes } from '../../contratos/contratoNoMes'
import { cuidaDoFaturamento } from '../../direitos'
import type { Contrato } from '../../tipos'
import { caminhoDoAtesto, TOKEN_DO_ATESTO } from '../atesto/caminhoDoAtesto'
import type { Medicao } from '../tipos'

export default funcao({
  entrada: z.object({ medicaoId: umId }),
  // Looking after billing is not enough; the person must also be allowed to edit.
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
  async executar({ medicaoId }, contexto) {
    const { banco, ator, ajustes } = contexto
    // Without an id it answers null and reads nothing, so a missing measurement reaches the
    // refusal below instead of failing on its contract.
    const ler = async <T>(colecao: string, id?: string) =>
      id ? banco.ler<T>(`orgs/${ator.orgId}/${colecao}/${id}`) : null
    const medicao = await ler<Medicao>('medicoes', medicaoId)
    const guardado = await ler<Contrato>('contratos', medicao?.contratoId)
    if (!medicao || !guardado) throw recusa('A medição não existe mais.')
    // The number and the company in the letter are those of the measured month, even if the
    // contract has changed since.
    const contrato = contratoNoMes(guardado, medicao.competencia)
    // Comes after the two reads because only they tell which company and client to check.
    await conferirLimites(contexto, { empresa: contrato.empresaId, cliente: medicao.clienteId })
    const token = medicao.atesto?.token ?? ''
    if (!TOKEN_DO_ATESTO.test(token)) throw recusa('Gere o link do atesto antes de enviá-lo.')
    const cliente = await lerClienteComContatos(banco, `orgs/${ator.orgId}`, medicao.clienteId)
    // The billing address agreed in the contract goes in as the priority; if there is none, an
    // empty string takes its place.
    const destino = destinoDoEnvio(cliente, 'financeiro.medicao', {
      prioritarios: [doClienteNoContrato(guardado, medicao.clienteId)?.faturamento?.email ?? ''],
    })
    if (!destino.emails.length) throw recusa(destino.motivo)
    if (!ajustes.enderecoPublico) throw naoConfigurado('O endereço público do sistema', 'ENDERECO_PUBLICO')
    const empresa = await ler<Empresa>('empresas', contrato.empresaId)
    const mes = competenciaPorExtenso(medicao.competencia)
    // Only an open measurement gets the first wording, which offers the divergence but not yet the
    // attestation. Any other status gets the second.
    const oQueSePode =
      medicao.status === 'Aberta'
        ? 'ainda está em apuração. Você já pode ver os turnos de cada posto e apontar uma divergência; o atesto abre, no mesmo link, quando ela for fechada.'
        : 'está pronta para a sua conferência. Você vê os turnos de cada posto e pode atestar ou apontar uma divergência.'
    const { recusados } = await enviarAvisoOuRecusar(contexto, {
      ambiente: ator.orgId,
      aviso: 'financeiro.medicao',
      motivo: `medicao:${medicaoId}`,
      origem: { colecao: 'medicoes', id: medicaoId },
      empresaId: contrato.empresaId,
      para: destino.emails,
      paraPorSetor: destino.porSetor,
      carta: {
        assunto: `Medição de ${mes} para atesto — contrato ${contrato.numero}`,
        texto: [
          'Olá,',
          `A medição de ${mes} do contrato ${contrato.numero} ${oQueSePode} É só abrir este link, sem senha:`,
          ajustes.enderecoPublico + caminhoDoAtesto(ator.orgId, medicaoId, token),
          'Quem tem o link responde em nome do cliente: não o encaminhe a quem não deva.',
          empresa?.nome ?? ator.nome,
        ].join('\n\n'),
      },
    })
    // With two recipients and one refused, the answer names only the other.
    return { para: destino.emails.filter(email => !recusados.includes(email)).join(', ') }
  },
})
