/*
 * Records diárias as paid outside the bank, with no file generated. One transaction loads them,
 * goes through the refusals, settles which cash box and company paid, and hands everything to
 * gravarPagaPorFora. mexerNaGaveta comes last, since it needs the remessa just recorded, and its
 * sentences are added to the answer.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { abrirMesa } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { type ContaFinanceira, ehCaixa } from '@/financeiro/contas/tipos'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { DIARIAS_POR_ARQUIVO, fraseDosSemValor, porqueNaoPorFora } from '../elegibilidade'
import { errosDoPagoPorFora } from '../errosDoPagoPorFora'
import { lerRegraDoRecibo } from './gerarRemessa'
import { gravarPagaPorFora, mexerNaGaveta, reciboPorFora } from './pagarPorFora'

/** Pagas pelo celular, à mão ou em dinheiro. É dar baixa sem o banco dizer nada: só o Admin. */
export default funcao({
  entrada: z.object({
    presencaIds: z.array(umId).min(1).max(DIARIAS_POR_ARQUIVO),
    dia: z.iso.date(),
    motivo: z.string().max(200),
    empresaId: umId.optional(),
    /** O caixa em dinheiro de onde saiu. */
    caixaId: umId.optional(),
  }),
  quem: ator => temPapel(ator, 'Admin') && atorPode(ator, 'editar'),
  async executar({ presencaIds, dia, motivo, empresaId, caixaId }, contexto): Promise<string> {
    const { banco, ator } = contexto
    const regra = await lerRegraDoRecibo(banco, ator.orgId)
    return banco.transacao(async t => {
      const mesa = abrirMesa(t, ator)
      // Repeats go first because the next check compares counts: ['a', 'a'] would expect 2 and
      // find 1, and be refused as missing.
      const ids = [...new Set(presencaIds)]
      const presencas = await t.buscar<PresencaDeEvento>(`${mesa.raiz}/eventos_presencas`, {
        filtros: [[CAMPO_ID, 'in', ids]],
      })
      recusarSe(presencas.length < ids.length && 'Uma destas diárias já não existe — a tela foi atualizada.')
      // Only the first error is shown, in the key order of the object returned; with none, erro is
      // undefined.
      const [erro] = Object.values(errosDoPagoPorFora({ dia, motivo, presencas }, hoje())).filter(Boolean)
      recusarSe(erro)
      for (const eventoId of new Set(presencas.map(presenca => presenca.eventoId))) {
        const { status, localNome } = await lerNoiteDaPessoa(t, ator, eventoId)
        recusarSe(status === 'Cancelado' && `${localNome}: o evento foi cancelado.`)
      }
      recusarSe(fraseDosSemValor(presencas))
      for (const presenca of presencas) {
        // One diária that can't be paid this way stops them all, and the message names the person.
        const porque = porqueNaoPorFora(presenca)
        recusarSe(porque && `${presenca.prestadorNome}: ${porque}.`)
      }
      const caixa = caixaId ? await t.ler<ContaFinanceira>(`${mesa.raiz}/contas_financeiras/${caixaId}`) : null
      // Paying without a cash box is allowed, but an id that was sent must lead to an account
      // ehCaixa accepts.
      recusarSe(caixaId && !ehCaixa(caixa) && 'Escolha um caixa em dinheiro.')
      const empresas = await t.buscar<Empresa>(`${mesa.raiz}/empresas`)
      const aUnica = empresas.length === 1 ? empresas[0] : undefined
      // The company of the cash box wins over the one sent. When neither matches and only one
      // company exists, that one is used.
      const empresa = empresas.find(um => um.id === (caixa?.empresaId || empresaId)) ?? aUnica
      // With no company registered at all, the payment goes on without one.
      if (!empresa && empresas.length) throw recusa('Escolha a empresa que pagou.')
      // Waits until the company is settled, because the limits are checked against it, and runs
      // before anything is recorded.
      await conferirLimites(contexto, { empresa: empresa?.id })
      const cnpjPagador = limparDocumento(empresa?.cnpj)
      // The receipt is awaited while the arguments are being built, so it is complete before
      // gravarPagaPorFora starts. The total in the answer comes from the remessa returned.
      const remessa = gravarPagaPorFora(mesa, {
        id: novoId(),
        dia,
        motivo: motivo.trim(),
        presencas,
        recibo: await reciboPorFora(mesa, regra, presencas, cnpjPagador),
        cnpjPagador,
        contaBancariaId: caixa?.id,
      })
      const feito = `${pluralizar(presencas.length, 'diária paga', 'diárias pagas')} por fora · ${formatarCentavos(remessa.totalCentavos)}.`
      return [feito, ...(await mexerNaGaveta(t, ator, remessa, presencas, { dia }))].join(' ')
    })
  },
})
