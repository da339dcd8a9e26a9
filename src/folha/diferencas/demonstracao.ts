import { separarLinhas } from '@nuvem/comum/linhas'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, proximaCompetencia, somarMeses } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { contasDaComplementar } from '@/financeiro/custoDaFolha/contasDaComplementar'
import type { ContextoDaFolha } from '../calculo/contexto'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { type FolhaFechada, folhaFechadaVigente, type LinhaDaFolhaFechada } from '../folhaFechada'
import { COMPLEMENTAR_COM_LINHAS, idDaComplementar, montarFolhaComplementar } from './folhaComplementar'
import { linhaComplementarDaPessoa } from './linhaComplementarDaPessoa'
import { diferencasDaLinha } from './mudancasDepoisDoPagamento'
import { idDoRecado } from './recados'

const DO_DP = { uid: 'exemplo', nome: 'Rosana Teixeira' }
const REAJUSTE = 1.045

function reajuste({ salarioCentavos }: Funcionario, dtEf: Dia, aPartirDe: Dia) {
  const muda = { salarioCentavos: Math.round(Number(salarioCentavos) * REAJUSTE) }
  const em = paraISO(`${aPartirDe}T10:30`)
  const mudanca = { aPartirDe, dtEf, muda, antes: { salarioCentavos }, motivo: 'dissidio', porNome: DO_DP.nome, em }
  return { ...muda, vigenciasContratuais: [mudanca] }
}

function complementar(contexto: ContextoDaFolha, fechada: FolhaFechada, paga: LinhaDaFolhaFechada, pagamentoEm: Dia) {
  const { linha } = linhaComplementarDaPessoa(diferencasDaLinha(contexto, fechada, paga), {
    contexto,
    fechada,
    pagamentoEm,
    acertos: new Map(),
    podeAfastamento: false,
    comAfastamento: new Set(),
    pagamentos: { fechadas: [fechada], complementares: [], rescisoes: [] },
  })
  const { corpo } = montarFolhaComplementar({
    opcao: 'retificar',
    fechamento: fechada,
    numero: 1,
    pagamentoEm,
    linhas: [linha!],
    quem: DO_DP,
    motivo: 'Reajuste da convenção, pago antes das férias a pedido do colaborador.',
    agora: paraISO(`${pagamentoEm}T11:00`),
  })
  const id = idDaComplementar(fechada.id, 1)
  const contas = contasDaComplementar({ ...corpo!, id }, fechada).map(({ id, campos }) => {
    const paga = { status: 'Pago', dataPagamento: pagamentoEm, valorPagoCentavos: campos.valorCentavos! }
    return documento('despesas', { id, ...campos, previstoPara: pagamentoEm, ...paga })
  })
  return [...(separarLinhas(COMPLEMENTAR_COM_LINHAS, id, corpo!, 'exemplo') as DocumentoDeExemplo[]), ...contas]
}

/** Um reajuste retroativo chegou depois do último mês pago: uma pessoa o recebeu à parte, e duas esperam o acerto. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento'],
  gerar(hoje, acervo) {
    const competencia = somarMeses(`${hoje.slice(0, 7)}-01`, -2).slice(0, 7)
    const registradoEm = `${proximaCompetencia(competencia)}-20`
    const contexto = contextoDoAcervo(acervo, { competencia, empresaId: VIGILANCIA, hoje })
    const fechada = folhaFechadaVigente(contexto.fechadasDoMes, competencia, VIGILANCIA)!
    const reajustadas = fechada.linhas
      .map(linha => ({ linha, ficha: contexto.quadro.get(linha.funcionarioId)! }))
      .filter(({ linha, ficha }) => linha.postoId && linha.r.avosPagos === 30 && ficha.status === 'Ativo')
      .filter(({ ficha }) => !ficha.vigenciasContratuais?.length)
      .slice(10, 13)
      .map(pessoa => ({ ...pessoa, dados: reajuste(pessoa.ficha, `${competencia}-01`, registradoEm) }))
    const quadro = new Map(reajustadas.map(({ ficha, dados }) => [ficha.id, { ...ficha, ...dados }]))
    const ultimaMudancaEm = paraISO(`${registradoEm}T10:30`)
    return [
      ...reajustadas.flatMap(({ ficha: { id: funcionarioId }, dados }): DocumentoDeExemplo[] => [
        { colecao: 'funcionarios', id: funcionarioId, dados },
        {
          colecao: 'recados_do_mes_fechado',
          id: idDoRecado(competencia, funcionarioId),
          dados: { competencia, funcionarioId, ultimaMudancaEm },
        },
      ]),
      ...complementar({ ...contexto, quadro }, fechada, reajustadas[0]!.linha, registradoEm),
    ]
  },
}
