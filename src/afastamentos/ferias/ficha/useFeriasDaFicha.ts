import { onde } from '@nuvem/cliente/banco'
import { descontosDosMesesSemSalario } from '@/beneficios/perfis/descontosDoMes'
import type { FichaAberta } from '@/cadastro/ficha/contrato'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { abrirPapel } from '@/data/papel/abrir'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { papelAvisoDeFerias } from '@/documentos/papelAvisoDeFerias'
import { empresaNoMes } from '@/folha/contrato/empresaDeOrigem'
import { datasDasFerias } from '@/folha/ferias/periodos'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { publicarNoPortal } from '@/portal/publicarNoPortal'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { Ferias } from '../../tipos'
import { calcularPeriodoDeFerias, dadosDoRecibo, INCOMPLETO } from '../calcularPeriodoDeFerias'
import { cancelarFerias } from '../cancelarFerias'
import type { TrabalhoDoAquisitivo } from '../mediaDasFerias'
import { papelDoReciboDeFerias } from '../papelDoRecibo'

export function useFeriasDaPessoa(funcionarioId: string | null) {
  const { data, loading, error } = useCollection(
    funcionarioId ? 'ferias' : semColecao,
    onde('funcionarioId', '==', funcionarioId ?? ''),
  )
  return { registros: [...data].sort((a, b) => b.inicio.localeCompare(a.inicio)), loading, error }
}

export interface AcoesDasFerias {
  marcarPaga: (ferias: Ferias, trabalho: TrabalhoDoAquisitivo) => Promise<void>
  imprimirRecibo: (ferias: Ferias, trabalho?: TrabalhoDoAquisitivo) => void
  imprimirAviso: (ferias: Ferias) => void
  /** Nula quando a pessoa não usa o portal. */
  publicarAviso: ((ferias: Ferias) => Promise<void>) | null
  registrarCiencia: (ferias: Ferias, dia: string) => Promise<void>
  cancelar: (ferias: Ferias) => Promise<void>
}

/** O que se faz com cada período das férias de quem está na ficha aberta. */
export function useAcoesDasFerias({ parametros, empresas }: FichaAberta, ficha: Funcionario): AcoesDasFerias {
  const notify = useToast()
  const { user } = useAuth()
  const identidade = useIdentidadeVisual()
  const { data: noPortal } = useDoc<{ id: string; ativo?: boolean }>('portal_pessoas', ficha.id)
  /** Quem as dá é a empresa do mês em que começam. */
  function empregadorDe({ inicio }: Ferias) {
    const empresaId = empresaNoMes(ficha, inicio.slice(0, 7)) ?? ''
    const empresa = empresas.find(({ id }) => id === empresaId) ?? null
    const marca: MarcaDoPapel = {
      empresa: empresa?.nome || identidade.nomeExibicao,
      cor: identidade.corPrimaria,
      logoDataUrl: empresa?.logoDataUrl || identidade.logoDataUrl,
    }
    return { empresaId, empresa, marca }
  }
  const mostrar = (html: string, oQue: string) => {
    const problema = abrirPapel(html, oQue)
    if (problema) notify(problema, 'error')
  }
  const avisoEmPapel = (ferias: Ferias) => {
    const { fimISO, pagarAteISO } = datasDasFerias(ferias.inicio, ferias.diasGozados)
    const { empresa, marca } = empregadorDe(ferias)
    return papelAvisoDeFerias({ ...ferias, func: ficha, fim: ferias.fim || fimISO, pagarAteISO, empresa }, marca)
  }

  const doMesSemSalario = ({ inicio, diasGozados }: Ferias) =>
    descontosDosMesesSemSalario(
      ficha,
      inicio,
      datasDasFerias(inicio, diasGozados).fimISO,
      parametros.perfis,
      parametros.patPorEmpresa,
    )

  async function marcarPaga(ferias: Ferias, trabalho: TrabalhoDoAquisitivo) {
    const pagamento = hoje()
    const { recibo, avisos, ...bases } = calcularPeriodoDeFerias(
      {
        ferias,
        ficha,
        parametros,
        trabalho,
        descontos: doMesSemSalario(ferias),
        pagamento,
      },
      fonteDaBase(),
    )
    if (!recibo.valido)
      return notify(`Não registrei o pagamento: ${recibo.motivo ?? INCOMPLETO}. Corrija o período.`, 'error')
    const sim = await pedirConfirmacao({
      titulo: 'Registrar o pagamento destas férias?',
      mensagem: 'Os valores ficam congelados: daqui em diante o recibo sai sempre com eles, ainda que o salário mude.',
      detalhes: [
        { rotulo: 'Salário e adicionais', valor: formatarCentavos(bases.remuneracaoBaseCentavos) },
        { rotulo: 'Média de extras e noturno', valor: formatarCentavos(bases.mediaVariaveisCentavos) },
        { rotulo: 'Bruto', valor: formatarCentavos(recibo.calculo.brutoCentavos) },
        { rotulo: 'INSS', valor: formatarCentavos(recibo.inssCentavos) },
        { rotulo: 'IRRF', valor: formatarCentavos(recibo.irrfCentavos) },
        ...recibo.descontos.map(({ descricao, valorCentavos }) => ({
          rotulo: descricao,
          valor: formatarCentavos(valorCentavos),
        })),
        { rotulo: 'Líquido', valor: formatarCentavos(recibo.liquidoCentavos) },
      ],
      aviso: avisos.join(' '),
      confirmar: 'Registrar o pagamento',
    })
    if (!sim) return
    try {
      await updateItem('ferias', ferias.id, {
        status: 'Paga',
        pagoEm: pagamento,
        valores: valoresCongeladosDasFerias(recibo, bases.remuneracaoBaseCentavos, bases.mediaVariaveisCentavos),
      })
      notify(
        'Férias marcadas como pagas — os valores ficaram congelados no recibo, e a conta dele no Contas a Pagar recebe a baixa sozinha.',
      )
    } catch {
      const doDecimo = ferias.adiantar13
        ? ` Estas férias adiantam a 1ª parcela do 13º: se o de ${ferias.inicio.slice(0, 4)} já foi pago inteiro, cancele-as e lance-as de novo sem o adiantamento.`
        : ''
      notify(`Não consegui registrar o pagamento.${doDecimo}`, 'error')
    }
  }

  function imprimirRecibo(ferias: Ferias, trabalho?: TrabalhoDoAquisitivo) {
    const { empresa, marca } = empregadorDe(ferias)
    const dados = dadosDoRecibo(
      { ferias, ficha, parametros, trabalho, empresa, descontos: doMesSemSalario(ferias) },
      fonteDaBase(),
    )
    if ('erro' in dados) notify(dados.erro, 'error')
    else mostrar(papelDoReciboDeFerias(dados, marca), 'o recibo')
  }

  async function publicarAviso(ferias: Ferias) {
    const { empresaId, marca } = empregadorDe(ferias)
    try {
      const feito = await publicarNoPortal({
        funcionarioId: ficha.id,
        empresaId,
        tipo: 'aviso_ferias',
        referencia: ferias.inicio,
        titulo: 'Aviso de férias',
        html: avisoEmPapel(ferias),
        logoDataUrl: marca.logoDataUrl,
        publicadoPor: user?.uid ?? '',
      })
      notify(feito === 'publicado' ? 'Aviso publicado no portal.' : 'Este aviso já está no portal.')
    } catch (erro) {
      notify(mensagemDeErro(erro, 'publicar o aviso no portal'), 'error')
    }
  }

  return {
    marcarPaga,
    imprimirRecibo,
    imprimirAviso: ferias => mostrar(avisoEmPapel(ferias), 'o aviso'),
    publicarAviso: noPortal?.ativo === true ? publicarAviso : null,
    async registrarCiencia(ferias, comunicadoEm) {
      if (comunicadoEm === (ferias.comunicadoEm ?? '')) return
      try {
        await updateItem('ferias', ferias.id, { comunicadoEm })
      } catch (erro) {
        notify(mensagemDeErro(erro, 'registrar a ciência'), 'error')
      }
    },
    async cancelar(ferias) {
      try {
        if (await cancelarFerias(ferias, ficha)) notify('Férias canceladas. Os dias voltam para a escala em instantes.')
      } catch (erro) {
        notify(`Não consegui cancelar: ${(erro as Error).message || 'erro desconhecido'}.`, 'error')
      }
    },
  }
}
