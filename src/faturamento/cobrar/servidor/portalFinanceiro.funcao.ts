/*
 * Answers a public request that carries nothing but a token: it checks the link, loads the
 * client's invoices and grouped charges, and returns a reduced view for the client to read and
 * pay. The token's payload gives the client and the limits, and both narrow what is returned.
 * Invoices and group covers go through the same paraOCliente, so the two lists share one shape,
 * and the issuers are read once for both. Receiving details are sent just for the companies that
 * appear in the finished lists.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { z } from 'zod'
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { comPadroes } from '@/shell/identidade/identidade'
import { vencimentoEstimado } from '../../fatura/vencimento'
import {
  comSaldoParaCliente,
  linhasDaFatura,
  numeroDaFaturaParaExibir,
  SEM_PIX_PARA_O_CLIENTE,
  situacaoDaFaturaParaCliente,
} from '../../papeis/faturaParaCliente'
import type { Fatura } from '../../tipos'
import { capaComoFatura, numeroDaLinha, situacaoDaCobranca } from '../agrupada/situacaoDaCobranca'
import type { CobrancaAgrupada } from '../agrupada/tipos'
import { dadosDeRecebimento, empresaQueEmite, faturaNoDiaPrevisto, pixDoSaldo } from '../recebimento'
import { lerEmissores } from './cartaAoCliente'
import { lerFaturasDaCobranca } from './cobrancaNaMesa'
import { type AlvoDoPortal, FINALIDADE_DO_PORTAL } from './linkDoPortal'

type Emissores = Awaited<ReturnType<typeof lerEmissores>>

/** Campo a campo: observação, auditoria e o porquê de faltar o Pix são assunto da casa. */
function paraOCliente(gravada: Fatura, { empresas, contas }: Emissores, dia: Dia) {
  // The fields below come from this result and not from gravada, so the dates, the balance, the
  // Pix and the status all agree on the same day.
  const fatura = faturaNoDiaPrevisto(gravada, dia)
  const { id, descricao, competencia, numeroParcela, totalParcelas, dataEmissao, dataVencimento } = fatura
  const numero = numeroDaFaturaParaExibir(fatura, fatura.numero)
  const vencimentoPor = vencimentoEstimado(fatura)
  const empresa = empresaQueEmite(fatura, empresas)
  const comSaldo = comSaldoParaCliente(fatura)
  const { saldoCentavos, copiaECola } = pixDoSaldo({ fatura, recebimento: dadosDeRecebimento(empresa, contas) })
  // An invoice inside a group goes out with the group's number and without a Pix code of its own,
  // because the group is what gets paid. The reason for a missing Pix looks at the code before
  // that removal: a grouped invoice that had one ends with both copiaECola and motivo null.
  const cobrancaAgrupada = fatura.agrupamento?.numero ?? null
  return {
    fatura: {
      id,
      numero,
      descricao,
      competencia,
      numeroParcela,
      totalParcelas,
      dataEmissao,
      dataVencimento,
      vencimentoPor,
    },
    empresaId: empresa?.id ?? '',
    cobrancaAgrupada,
    pagamento: {
      saldoCentavos,
      copiaECola: cobrancaAgrupada ? null : copiaECola,
      motivo: saldoCentavos && !copiaECola ? SEM_PIX_PARA_O_CLIENTE : null,
    },
    composicao: linhasDaFatura(comSaldo),
    situacao: situacaoDaFaturaParaCliente(comSaldo, dia),
  }
}

export default funcaoPublica({
  entrada: z.object({ token: z.string().max(200) }),
  async executar({ token }, { banco, links, origem }) {
    // This has to come first: ambiente and alvo build the paths and filters of everything below,
    // and a rejection here ends the request before those reads.
    const { ambiente, alvo } = await links.conferir(FINALIDADE_DO_PORTAL, token, origem)
    const { clienteId, limites } = JSON.parse(alvo) as AlvoDoPortal
    const raiz = `orgs/${ambiente}`
    const dia = hoje()
    const cliente = await banco.ler<Cliente>(`${raiz}/clientes/${clienteId}`)
    // With the client's record gone the caller gets the invalid-link error, and no access is
    // recorded.
    if (!cliente) throw linkInvalido()
    const acesso = { clienteId, ultimoAcessoEm: agoraEmISO() }
    // One document per client id, so each access writes to the same path and this is not a log of
    // visits.
    await banco.repetivel().gravar(`${raiz}/portal_financeiro_acessos/${clienteId}`, acesso)
    // One test applies the link's limits to both collections. The client id comes from the token
    // because the records name it differently: clienteId on invoices, pagadorClienteId on groups.
    const alcanca = ({ id, empresaId = '' }: { id: string; empresaId?: string }) =>
      passaNosFiltros(limites, { id, dados: { empresaId, clienteId } })
    const [emissores, identidade, dele, grupos] = await Promise.all([
      lerEmissores(banco, raiz),
      banco.ler(`${raiz}/config/layout`).then(comPadroes),
      banco.buscar<Fatura>(`${raiz}/faturas`, { filtros: [['clienteId', '==', clienteId]] }),
      banco.buscar<CobrancaAgrupada>(`${raiz}/cobrancas_agrupadas`, {
        filtros: [['pagadorClienteId', '==', clienteId]],
      }),
    ])
    const faturas = dele
      .filter(fatura => faturaEmitidaOuPaga(fatura) && alcanca(fatura))
      .map(fatura => paraOCliente(fatura, emissores, dia))
    const cobrancas = []
    // The stored summary only spares work here. Groups that pass have their invoices read one
    // group at a time, and the balance is worked out again for today.
    for (const grupo of grupos.filter(um => um.status === 'ativa' && um.resumo?.estado !== 'paga' && alcanca(um))) {
      const delas = await lerFaturasDaCobranca(banco, raiz, grupo)
      const { saldoCentavos, linhas } = situacaoDaCobranca(grupo, delas, dia)
      const capa = paraOCliente(capaComoFatura(grupo, saldoCentavos, delas), emissores, dia)
      // The fresh balance decides: a group whose summary is not yet 'paga' but which now owes 0
      // cents is left out.
      if (saldoCentavos) cobrancas.push({ ...capa, numerosDasFaturas: linhas.map(numeroDaLinha) })
    }
    // Collected after both filters have run, so an issuer with nothing to show this client is not
    // disclosed.
    const citadas = new Set([...faturas, ...cobrancas].map(({ empresaId }) => empresaId))
    return {
      cliente: { nome: cliente.nome, documento: cliente.cnpj },
      empresaDoAmbiente: {
        nome: identidade.nomeExibicao,
        cor: identidade.corPrimaria,
        logoDataUrl: identidade.logoDataUrl,
      },
      recebimentoPorEmpresa: Object.fromEntries(
        emissores.empresas
          .filter(({ id }) => citadas.has(id))
          .map(({ id, nome, cnpj, endereco = '', logoDataUrl }) => [
            id,
            { recebedor: nome, cnpj, endereco, logoDataUrl },
          ]),
      ),
      faturas,
      cobrancas,
    }
  },
})
