import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, mesesEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { gravarEncerramento, gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { baterPonto, lancarAusencia } from '../escalaEPonto'
import { type Casa, criarAtos, EMPRESA } from '../salarios/escritorio'
import { type Familia, type Mudanca, turnosDe } from './verdade'

/* Quem registra, por onde as telas gravam. */

const adiantar =
  noServidor<typeof import('@/folha/adiantamento/servidor/gravarAdiantamento.funcao')>('gravarAdiantamento')

const POSTO = 'p'

/** Fecha pelo total que a recusa diz, se alguém o recebe. */
export async function pagarAdiantamento(competencia: Mes, empresaId = EMPRESA) {
  const pedido = { acao: 'fechar', competencia, empresaId, dataPagamento: `${competencia}-20` } as const
  try {
    await adiantar({ ...pedido, totalVistoCentavos: 1 })
  } catch (erro) {
    const { message } = erro as Error
    if (message.startsWith('Ninguém recebe adiantamento')) return
    const total = /agora é R\$\s?([\d.,]+)/.exec(message)?.[1]
    if (!total) throw erro
    await adiantar({ ...pedido, totalVistoCentavos: Number(total.replace(/\D/g, '')) })
  }
}

export async function abrirDp(casa: Casa, familias: readonly Familia[]) {
  const comeca = hoje()
  await casa.gravar(`empresas/${EMPRESA}`, { nome: 'Guarda Certa', cnpj: '11222333000181' })
  await casa.gravar(`postos/${POSTO}`, { nome: 'Portaria', clienteId: 'c' })
  await casa.gravar('config/dp', { risco: { baseInsalubridade: 'minimo-nacional' } })
  const esperar = () => casa.servidor.gatilhos.esperar()
  const { mudarContrato } = criarAtos(
    casa,
    () => ({}),
    async () => {},
  )

  type ALancar = Omit<Parameters<typeof gravarLancamentos>[0][number], 'id' | 'funcionarioId' | 'empresaId'>

  async function lancar({ id: funcionarioId }: Familia, lancamento: ALancar) {
    const id = novoId()
    const daPessoa = { id, empresaId: EMPRESA, funcionarioId, funcionarioNome: funcionarioId }
    const { recusas } = await gravarLancamentos([{ ...daPessoa, ...lancamento }])
    if (recusas.length) throw new Error(`${funcionarioId}, ${lancamento.descricao}: ${recusas[0]!.erro}`)
    return id
  }

  const gratificacoes = new Map<string, string>()
  async function darGratificacao(f: Familia, competencia: Mes, valorCentavos: number) {
    const semFim = { descricao: 'Gratificação de função', recorrencia: { ate: null } }
    gratificacoes.set(f.id, await lancar(f, { natureza: 'gratificacao', competencia, valorCentavos, ...semFim }))
  }

  async function mudarGratificacao(f: Familia, { desde, valor }: { desde: Mes; valor: number }) {
    const atual = gratificacoes.get(f.id)
    if (atual) {
      const { recusas } = await gravarEncerramento(atual, desde, 'Mudou de função')
      if (recusas.length) throw new Error(`${f.id}, encerrar em ${desde}: ${recusas[0]!.erro}`)
      gratificacoes.delete(f.id)
    }
    if (valor) await darGratificacao(f, desde, valor)
  }

  function descontosDaFicha({ emprestimo, sindicato }: Familia): Funcionario['descontosRecorrentes'] {
    return [
      ...(emprestimo
        ? [
            {
              ...{ id: 'emprestimo', descricao: 'Empréstimo consignado', valorCentavos: emprestimo.valor },
              ...{ inicio: emprestimo.desde, parcelas: emprestimo.parcelas, ativo: true },
            },
          ]
        : []),
      ...(sindicato
        ? [
            {
              ...{ id: 'sindicato', descricao: 'Contribuição assistencial', valorCentavos: sindicato, ativo: true },
              ...{ sindical: true, autorizadoEm: comeca },
            },
          ]
        : []),
    ]
  }

  async function admitir(f: Familia) {
    const { id, admissao, vinculo, salario, dependentes, filhos, insalubridade, periculosidade, adiantamento } = f
    const { gratificacao, divida, pensao, divisor, noite } = f
    await setItem('funcionarios', id, {
      ...{ nome: id, matricula: id, status: 'Ativo', empresaId: EMPRESA, cargo: 'Porteiro', admissao },
      ...{ vinculo: vinculo ?? 'CLT - Prazo Indeterminado', pontoDesde: [admissao, hoje()].sort()[1] },
      ...{ salarioCentavos: salario[0]!.valor, descontosRecorrentes: descontosDaFicha(f) },
      ...(dependentes && { dependentesIrrf: dependentes }),
      ...(filhos && { filhosSalarioFamilia: filhos.map(nascimento => ({ nascimento })) }),
      ...(insalubridade && { insalubridadePct: insalubridade }),
      ...(periculosidade && { adicionalPericulosidade: true }),
      ...(adiantamento && { adiantamentoQuinzenalPct: adiantamento }),
      ...(admissao < comeca && { feriasEmAbertoDesde: f.feriasDesde, diasDeFeriasEmAberto: 30 }),
    })
    if (pensao)
      await updateItem('funcionarios', id, {
        pensaoAlimenticiaCentavos: pensao.valor,
        ...(pensao.desde > comeca.slice(0, 7) && { valeDesde: `${pensao.desde}-01` }),
      })
    const meioPeriodo = noite ? ['18:00', '23:00'] : ['08:00', '13:00']
    const [horaEntrada, horaSaida] = divisor ? meioPeriodo : ['08:00', '17:00']
    const jornada = { tipoJornada: '5x2', horaEntrada, horaSaida, intervaloMin: divisor ? 0 : 60 }
    await casa.gravar(`escalas/${id}`, { funcionarioId: id, postoId: POSTO, status: 'Ativo', ...jornada })
    if (gratificacao) await darGratificacao(f, gratificacao.desde, gratificacao.valor)
    const descontar = ({ desde, valor }: { desde: Mes; valor: number }, descricao: string, ate: Mes | null) =>
      lancar(f, {
        ...{ natureza: 'descontoAvulso', competencia: desde, valorCentavos: valor, descricao, recorrencia: { ate } },
      })
    if (divida) await descontar(divida, 'Celular que quebrou', divida.ate)
    if (pensao) await descontar(pensao, 'Pensão alimentícia', null)
  }

  const mudarSalario = ({ id }: Familia, { desde, valor, motivo, cargo }: Mudanca) =>
    mudarContrato(id, desde, { salarioCentavos: valor, ...(cargo && { cargo }) }, motivo === 'dissidio' || undefined)

  const faltar = ({ id }: Familia, dia: Dia) => lancarAusencia(id, 'falta', dia)

  async function licenciar({ id, licenca }: Familia) {
    const { motivo, inicio, fim } = licenca!
    const pedido = { inicio, fim, motivo }
    const resposta = await lancarEscalaZerada(
      { acao: 'zerar', loteId: novoId(), funcionarioIds: [id], pedido },
      async () => true,
    )
    if (resposta?.pulados.length) throw new Error(`${id}: ${resposta.pulados[0]!.texto}`)
  }

  const bateuAte = new Map<string, Dia>()
  /** As batidas até à véspera, que ainda não tinham chegado. */
  async function bater() {
    const ate = somarDias(hoje(), -1)
    const turnos = familias.flatMap(f => {
      const desde = bateuAte.get(f.id) ?? comeca
      bateuAte.set(f.id, hoje())
      const meses = mesesEntre(desde.slice(0, 7), ate.slice(0, 7))
      const novos = meses.flatMap(mes => turnosDe(f, mes)).filter(({ dia }) => desde <= dia && dia <= ate)
      return novos.map(({ dia, entra, sai, almoco }) => {
        const em = (minuto: number) => Date.parse(`${dia}T00:00:00-03:00`) + minuto * 60_000
        const aMeio = almoco && { 'Saída Almoço': em(720), 'Retorno Almoço': em(780) }
        return { funcionarioId: f.id, postoId: POSTO, dia, marcas: { Entrada: em(entra), ...aMeio, Saída: em(sai) } }
      })
    })
    await baterPonto(casa, turnos)
  }

  return { esperar, bater, admitir, mudarSalario, mudarGratificacao, faltar, licenciar, pagarAdiantamento }
}
