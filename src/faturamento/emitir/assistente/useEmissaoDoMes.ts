/*
 * Holds the state of the monthly issuing wizard and runs the issuing. The plan is derived from the
 * chosen month, the released lines and the edited due dates; the chosen lines are the issuable
 * ones of that plan minus those unticked, and the note and mail options are narrowed by them and
 * by the mail setup. `emitir` confirms real notes, issues the batch and passes the results on to
 * the note and delivery steps, whose rows end the wizard. An error thrown along the way becomes a
 * toast and leaves `linhas` null, so the steps stay open.
 */
import { lerDocumento } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useTemEmailParaEnviar } from '@/comunicacao/avisar/useTemEmailParaEnviar'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { Vencimentos } from '../../central/aFaturar/VencimentosPassados'
import type { PropsComLeitura } from '../../central/MolduraDoAFaturar'
import { planoDeEmissao } from '../../central/planoDeEmissao'
import { useEnvioAoCliente } from '../../cobrar/useEnvioAoCliente'
import { type EscolhasDaEmissao, lerUltimasEscolhas } from '../../fechamento/lotesDeEmissao'
import { dadosFiscaisDaEmpresa } from '../../fiscal/dadosFiscaisDaEmpresa'
import { emiteNotas } from '../../notas/montarRascunhoDaNota'
import type { Fatura, LiberacaoDaTriagem } from '../../tipos'
import { emitirLote } from '../emitirLote'
import { concluirEmitidas, type LinhaDoAssistente } from './concluirEmitidas'
import { emitirNotaEEsperar } from './emitirNotaEEsperar'

async function lerFatura(id: string): Promise<Fatura | null> {
  const dados = (await lerDocumento(docDoAmbiente('faturas', id))).data() as Fatura | undefined
  return dados ? { ...dados, id } : null
}

const confirmarNotasReais = (quantas: number) =>
  pedirConfirmacao({
    titulo: quantas === 1 ? 'Emitir 1 nota fiscal REAL?' : `Emitir ${quantas} notas fiscais REAIS?`,
    mensagem: 'Estas empresas emitem em produção: a nota vale como documento fiscal.',
    confirmar: 'Emitir',
    tom: 'perigo',
  })

export function useEmissaoDoMes({ central, leitura }: PropsComLeitura) {
  const { resultado, contratos, encerramentos, medicoes, faturas, empresas, controles, comVencimentos } = leitura
  const { auditoria, fechamento } = controles
  const notificar = useToast()
  const { mandarFatura, pronto } = useEnvioAoCliente()
  const [competencia, setCompetencia] = useState(central.competencia)
  // Stores the lines taken out, not those put in, so a line that becomes issuable after a release
  // starts out ticked.
  const [deFora, setDeFora] = useState<ReadonlySet<string>>(new Set())
  const [liberadas, setLiberadas] = useState<ReadonlyMap<string, LiberacaoDaTriagem>>(new Map())
  const [vencimentos, mudarVencimentos] = useState<Vencimentos>(new Map())
  const { atual: ultimas } = useLeitura('as do último mês', lerUltimasEscolhas)
  // Stays null until an option is changed, so the last saved choices can take effect when their
  // read arrives. With neither, both options are off.
  const [mudadas, setEscolhas] = useState<EscolhasDaEmissao | null>(null)
  const escolhas = mudadas ?? ultimas?.valor ?? { notas: false, enviar: false }
  const [andamento, setAndamento] = useState('')
  const [linhas, setLinhas] = useState<LinhaDoAssistente[] | null>(null)

  // Edited due dates are applied to the items before planning, so the plan judges the new dates.
  // The maps in the dependencies must be replaced and not mutated, or the memo would keep the old
  // plan.
  const previa = useMemo(
    () =>
      planoDeEmissao(
        comVencimentos(
          resultado.itens.filter(item => item.competencia === competencia),
          vencimentos,
        ),
        { contratos, encerramentos, medicoes, faturas, auditoria, fechadoAte: fechamento.fechadoAte, liberadas },
      ),
    [
      resultado,
      competencia,
      contratos,
      encerramentos,
      medicoes,
      faturas,
      auditoria,
      fechamento,
      liberadas,
      comVencimentos,
      vencimentos,
    ],
  )
  const escolhidas = previa.linhas.filter(({ emitivel, item }) => emitivel && !deFora.has(item.chave))
  const emProducao = new Set(
    empresas.filter(uma => dadosFiscaisDaEmpresa(uma).ambiente === 'producao').map(({ id }) => id),
  )
  const daEmissao = new Set(escolhidas.map(({ item }) => item.empresaId))
  // Looks at companies with a chosen line, so unticking a company's last line also removes its
  // notice.
  const semNota = empresas.filter(uma => daEmissao.has(uma.id) && !emiteNotas(uma, competencia, central.hoje))
  const idsSemNota = new Set(semNota.map(({ id }) => id))
  const daParaEmitirNota = escolhidas.some(({ item }) => !idsSemNota.has(item.empresaId ?? ''))
  // An explicit false is what turns sending off; other answers leave it available.
  const daParaEnviar = useTemEmailParaEnviar() !== false
  // The wish and what is possible stay apart: if notes become possible again after a change of
  // lines, an earlier tick still counts.
  const comNotas = escolhas.notas && daParaEmitirNota
  const comEnvio = escolhas.enviar && daParaEnviar
  // With three chosen lines, two from production companies and one of those not issuing notes,
  // this gives 1.
  const notasReais = comNotas
    ? escolhidas.filter(({ item: { empresaId = '' } }) => emProducao.has(empresaId) && !idsSemNota.has(empresaId))
        .length
    : 0

  async function emitir() {
    // The question comes last in the condition, so it opens just when there is something to issue
    // with real notes. Declining returns before any state changes.
    if (andamento || !escolhidas.length || (notasReais && !(await confirmarNotasReais(notasReais)))) return
    setAndamento('Emitindo as faturas…')
    try {
      // The batch receives a plan cut down to the chosen lines, and the options as chosen, not as
      // narrowed.
      const resultados = await emitirLote({
        previa: { linhas: escolhidas, emitiveis: escolhidas.length },
        liberadas,
        vencimentos,
        controles,
        escolhas,
        aoAvancar: (feitos, total) => setAndamento(`Emitindo as faturas… ${feitos} de ${total}`),
      })
      setLinhas(
        await concluirEmitidas(resultados, {
          emitirNota: comNotas ? emitirNotaEEsperar : undefined,
          semNota: idsSemNota,
          enviar: comEnvio ? mandarFatura : undefined,
          lerFatura,
          nomeDoCliente: central.nomes.cliente,
          avisar: setAndamento,
        }),
      )
    } catch (erro) {
      notificar(mensagemDeErroDaFatura(erro, 'a emissão do mês'), 'error')
    }
    // Reached after success and failure alike, since the catch does not rethrow; without it the
    // buttons would stay disabled.
    setAndamento('')
  }

  return {
    competencia,
    setCompetencia,
    previa,
    escolhidas,
    vencimentos,
    mudarVencimentos,
    escolhas: { notas: comNotas, enviar: comEnvio },
    setEscolhas,
    semNota,
    daParaEmitirNota,
    daParaEnviar,
    notasReais,
    andamento,
    linhas,
    emitir,
    podeEmitir: !andamento && escolhidas.length > 0 && (pronto || !comEnvio),
    // Tells that a line was not unticked, which is also true of one that cannot be issued;
    // `escolhidas` adds that condition.
    entra: (chave: string) => !deFora.has(chave),
    // Builds a new set because React ignores a state update that keeps the same reference.
    escolher: (chave: string, entra: boolean) =>
      setDeFora(new Set(entra ? [...deFora].filter(outra => outra !== chave) : [...deFora, chave])),
    liberar: (chave: string, registro: LiberacaoDaTriagem) => setLiberadas(new Map(liberadas).set(chave, registro)),
  }
}

export type Assistente = ReturnType<typeof useEmissaoDoMes>
