import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import type { Dia, Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import type { ContextoDaFolha } from '@/folha/calculo/contexto'
import { prefixoDasContasDaComplementar } from '@/folha/contas/contasDaComplementar'
import { contrachequesDasComplementares } from '@/folha/contracheques/central/contrachequesDasComplementares'
import type { Acerto } from '@/folha/diferencas/acertos'
import { idDaComplementar } from '@/folha/diferencas/folhaComplementar'
import { gravarFolhaComplementar } from '@/folha/diferencas/gravarComplementar'
import { lerComplementares, lerPagamentos } from '@/folha/diferencas/lerPagamentos'
import { type EscolhaDoAfastamento, linhaComplementarDaPessoa } from '@/folha/diferencas/linhaComplementarDaPessoa'
import type { LinhaDaComplementar, PessoaComDiferencas } from '@/folha/diferencas/tipos'
import type { FolhaFechada } from '@/folha/folhaFechada'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import type { Casa } from './escritorio'

/* "Pagar numa folha complementar", e onde ela depois se vê. */

export interface Complementar {
  id: string
  competencia: Mes
  pagamentoEm: Dia
  linhas: readonly LinhaDaComplementar[]
}

interface Pedido extends EscolhaDoAfastamento {
  contexto: ContextoDaFolha
  fechada: FolhaFechada
  acertos: ReadonlyMap<string, Acerto[]>
}

export function abrirComplementares(casa: Casa) {
  const { banco, ler } = casa
  const buscar = leitorDeUmaVez(banco, AMBIENTE_DE_TESTE)
  const pagas: Complementar[] = []

  async function pagar(pessoas: readonly PessoaComDiferencas[], pedido: Pedido) {
    const { contexto, fechada, comAfastamento } = pedido
    const [{ id: fechamentoId, competencia }, pagamentoEm] = [fechada, hoje()]
    const pagamentos = await lerPagamentos(buscar, pagamentoEm.slice(0, 7), contexto.fechadas)
    const linhas = pessoas.flatMap(
      d => linhaComplementarDaPessoa(d, { ...pedido, pagamentoEm, pagamentos }).linha ?? [],
    )
    if (!linhas.length) return
    // "Para ligar: Parâmetros DP → Folha e adicionais → Folha complementar".
    if (!contexto.config.folhaComplementar?.ligada)
      await casa.gravar('config/dp', { folhaComplementar: { ligada: true, opcaoEsocial: 'retificar' } })
    const motivo = 'O que só se soube depois de paga a folha'
    const numero = await gravarFolhaComplementar({ fechamentoId, pagamentoEm, motivo, linhas, comAfastamento })
    await casa.servidor.gatilhos.esperar()
    pagas.push({ id: idDaComplementar(fechamentoId, numero), competencia, pagamentoEm, linhas })
  }

  /** O que dela chega ao contracheque, ao extrato do banco e ao Contas a Pagar. */
  async function ondeSeVe({ id, competencia, pagamentoEm, linhas }: Complementar) {
    const doMes = await lerComplementares(buscar, ['competencia', '==', competencia])
    const papeis = contrachequesDasComplementares(
      doMes.filter(um => um.id === id),
      await ler('funcionarios'),
      await ler('empresas'),
    )
    const devidos = await lerDevidos(buscar, { de: pagamentoEm, ate: pagamentoEm })
    const contas = (await ler<Despesa>('despesas')).filter(conta =>
      conta.id.startsWith(prefixoDasContasDaComplementar(id)),
    )
    return {
      custo: { devido: somaDe(linhas, um => um.custoCentavos), nasContas: somaDe(contas, um => um.valorCentavos) },
      de: (funcionarioId: string) => ({
        Contracheque: papeis.find(papel => papel.funcionarioId === funcionarioId)?.contracheque.liquido ?? 0,
        'Linha do banco': somaDe(devidos, um =>
          um.oQue === 'complementar' && um.funcionarioId === funcionarioId && um.competencia === competencia
            ? um.centavos
            : 0,
        ),
      }),
    }
  }

  return { pagas, pagar, ondeSeVe }
}
