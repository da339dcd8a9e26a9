/*
 * Button that confirms a dismissal on the server, after the person has read what will follow from
 * it. A click checks the data, freezes the term, asks for confirmation and then sends the request.
 * The server may answer with a different term instead of confirming, and then that one is shown
 * and sent back by its net amount until there is nothing left to accept. Only then does
 * `aoConfirmar` hand the caller what remains to be done. Giving up at any question ends the path
 * without calling it.
 */
import { useState } from 'react'
import { type AmbienteDoEsocial, ambienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type PedidoDeConfirmacao, pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import {
  PAGAMENTO_INVALIDO,
  previaDaConfirmacao,
  primeiroNomeDeQuemSai,
  reparticaoDoLiquido,
  vencimentoDaRescisao,
} from '@/folha/rescisao/rescisaoConfirmada'
import type { EntradaDaRescisao, TermoDeRescisao } from '@/folha/rescisao/termo'
import { ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'
import { useAuth } from '@/sessao/contexto'

export interface PropsDeConfirmar {
  func: Funcionario
  entrada: EntradaDaRescisao
  termo: TermoDeRescisao
  /**
   * Text of what prevents the confirmation, shown when the button is clicked; null lets it go on.
   */
  bloqueio: string | null
  /**
   * Goes to the server as it came; nothing here decides by it.
   */
  conferiuMesFechado: boolean
  /** A pessoa já tem uma confirmação, e este termo a substitui. */
  deNovo: boolean
  /** O que falta fazer depois de confirmar, e o que falta ao rascunho do eSocial. */
  aoConfirmar: (ultimoDia: Dia, porFazer: string[], doEsocial: string[]) => void
}

/**
 * Asks the server about unfinished shifts before opening the question, because the preview
 * mentions them. If that request fails, the question does not open and the error goes up to the
 * `gravar` of whoever called.
 */
async function perguntar({ func, entrada, termo, deNovo }: PropsDeConfirmar, ambiente: AmbienteDoEsocial) {
  const { nome } = func
  const { desligamento: dtDeslig, motivo, pagamentoEm } = entrada
  const { porAcabar: aConcluir } = await pedirAoEsocial<typeof import('./servidor/turnoPorAcabar.acao')>({
    acao: 'turnoPorAcabar',
    funcionarioId: func.id,
    ultimoDia: dtDeslig,
  })
  const { verbas, liquidoCentavos } = termo
  const previa = previaDaConfirmacao({
    nome,
    dtDeslig,
    aConcluir,
    liquidoCentavos,
    ambiente,
    reparticao: reparticaoDoLiquido(verbas, liquidoCentavos),
    vencimento: vencimentoDaRescisao(dtDeslig, pagamentoEm).vencimento,
  })
  // The phrases of `previa` become one bullet each, in the order of its keys, so the order in
  // which that object is built is the order read on screen.
  return pedirConfirmacao({
    titulo: deNovo ? 'Confirmar de novo o desligamento (termo refeito)' : 'Confirmar o desligamento',
    tom: 'perigo',
    mensagem: [
      `${nome} · ${ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO[motivo]} · último dia ${diaBr(dtDeslig)}.`,
      ...Object.values(previa).map(frase => `• ${frase}`),
      '\nEnquanto o desligamento no eSocial for rascunho e a conta não for paga, dá para desfazer.',
    ].join('\n'),
    confirmar: deNovo ? 'Confirmar de novo' : 'Confirmar o desligamento',
  })
}

/**
 * Discounts come in as positive amounts and are shown with the sign turned: 120_00 of type
 * 'desconto' is listed as minus 120,00. The net in the title is the same figure that is sent back
 * if the person accepts.
 */
const perguntaDoTermoPorAceitar = (
  nome: string,
  { verbas, liquidoCentavos }: TermoDeRescisao,
): PedidoDeConfirmacao => ({
  titulo: `O termo certo tem ${formatarCentavos(liquidoCentavos)} líquidos`,
  tom: 'atencao',
  mensagem: `${nome} veio de uma empresa que o seu acesso não mostra, e parte da conta está lá. Com ela, o termo fica assim:`,
  detalhes: verbas.map(({ rotulo, tipo, centavos }) => ({
    rotulo,
    valor: formatarCentavos(tipo === 'desconto' ? -centavos : centavos),
  })),
  confirmar: 'Confirmar com este termo',
})

export function ConfirmarDesligamento(props: PropsDeConfirmar) {
  const { func, entrada, termo, bloqueio, conferiuMesFechado, deNovo, aoConfirmar } = props
  const notify = useToast()
  const { ator } = useAuth()
  const pode = !!ator && cuidaDoEsocial(ator)
  // Without the right, null is passed in place of the company. The hook is still called, since
  // hooks must run in the same order on each render and so come before the early return.
  const { data: doEsocial, carregando } = useDoc('esocial_config', pode ? func.empresaId : null)
  const [falha, setFalha] = useState('')
  const { gravar, gravando: ocupado } = useGravacao({ frase: mensagemDoErroDoEsocial, mostrarErro: setFalha })
  if (!pode) return null

  // The cheap checks come first and end in a notice, before any request is made.
  async function confirmar() {
    const { pagamentoEm, desligamento } = entrada
    if (bloqueio) return notify(bloqueio, 'error')
    // Days are year-month-day texts, so `<` compares them in calendar order: '2026-09-05' comes
    // before '2026-09-10' and is refused. A blank payment day is not compared.
    if (pagamentoEm && pagamentoEm < desligamento) return notify(PAGAMENTO_INVALIDO, 'error')
    // Frozen at the click, before the questions: what is sent is the term that was on screen then,
    // and repeated requests carry this same object.
    const origem = termoDeRescisaoCongelado(termo, entrada, agoraEmISO(), { pagamentoEm })
    if (!origem)
      return notify('O acerto não foi calculado (ou a data está inválida): corrija antes de confirmar.', 'error')
    await gravar(async () => {
      if (!(await perguntar(props, ambienteDoEsocial(doEsocial)))) return null
      // Called with no amount the first time; afterwards with the net the person has just
      // accepted.
      const pedir = (aceitoLiquidoCentavos?: number) =>
        pedirAoEsocial<typeof import('./servidor/confirmarDesligamento.acao')>({
          acao: 'confirmarDesligamento',
          funcionarioId: func.id,
          origem,
          pagamentoEm,
          conferiuMesFechado,
          aceitoLiquidoCentavos,
        })
      let { porAceitar, avisos, esocial } = await pedir()
      // It is a loop because the term may change again between the answer and the new request:
      // accepting 1.500,00 sends 150000, and if the server returns yet another term, the person is
      // asked about that one too.
      while (porAceitar) {
        if (!(await pedirConfirmacao(perguntaDoTermoPorAceitar(func.nome, porAceitar)))) return null
        ;({ porAceitar, avisos, esocial } = await pedir(porAceitar.liquidoCentavos))
      }
      const doRascunho = esocial.pendencias.map(({ oQueFalta }) => oQueFalta)
      // Reached just when no term is waiting to be accepted. Pending items of the eSocial draft do
      // not stop the confirmation; they are passed on and mentioned in the final phrase.
      aoConfirmar(desligamento, avisos, doRascunho)
      const pendente = esocial.pendencias.length ? ' O rascunho do eSocial tem pendências — veja abaixo.' : ''
      return `Desligamento de ${primeiroNomeDeQuemSai(func.nome)} confirmado.${pendente}`
    })
  }

  return (
    <>
      {falha && (
        <Aviso gravidade="impede" papel="alert" className="order-first basis-full">
          {falha}
        </Aviso>
      )}
      <Botao disabled={ocupado || carregando} onClick={() => void confirmar()}>
        {deNovo ? 'Confirmar de novo' : 'Confirmar o desligamento'}
      </Botao>
    </>
  )
}
