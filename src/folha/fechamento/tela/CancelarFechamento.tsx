/*
 * Asks for confirmation, and for a reason, before a closed payroll is reopened. The month handed
 * in by the page decides which consequences are listed, and the typed reason decides whether the
 * main button works. Confirming sends the reopening request with the id of the closing, and the
 * window closes itself only after the request succeeds. Nothing is recalculated here.
 */
import { useState } from 'react'
import { contarEventos } from '@/cadastro/esocial/competencia'
import { type Gravidade, IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { rotuloDaCompetencia } from '@/ponto/folhaManual/periodo'
import { MAXIMO_LETRAS_DO_MOTIVO, MINIMO_LETRAS_DO_MOTIVO } from '../reabertura'
import { mudarFechamento, usePedidoDoFechamento } from '../usePedidoDoFechamento'
import type { FechamentoDoMes } from './useFechamentoDoMes'

/**
 * Gives three lines, or four when the month is closed or closing in the eSocial; a closing still
 * under way already brings the warning. The texts double as list keys on screen, so no two may be
 * equal.
 */
function consequencias({ eventosDoMes, registro }: FechamentoDoMes): [Gravidade, string][] {
  // Only accepted S-1200 events are counted. Zero switches to the reassuring line, and any other
  // number opens the warning: 3 accepted gives "3 remuneração(ões)…".
  const { aceitos } = contarEventos(eventosDoMes, 'S-1200')
  const fechadoLa: [Gravidade, string] = [
    'atencao',
    'O mês está FECHADO no eSocial. Depois de corrigir, reabra lá também (passo 7, "Reabrir"), retifique e feche de novo.',
  ]
  return [
    ['certo', 'O contracheque e a Prévia passam a mostrar os números novos até a folha ser fechada de novo.'],
    aceitos
      ? [
          'atencao',
          `${aceitos} remuneração(ões) deste mês já foram aceitas pelo eSocial. O que mudar vai precisar ser retificado na Central do eSocial depois de fechar de novo.`,
        ]
      : ['certo', 'Nenhuma remuneração deste mês foi aceita pelo eSocial ainda: não há nada a retificar lá.'],
    ...(registro?.situacao === 'fechada' || registro?.situacao === 'fechando' ? [fechadoLa] : []),
    [
      'certo',
      'Se a folha já foi lançada no Contas a Pagar, o lançamento não se desfaz sozinho: confira no Financeiro depois de fechar de novo.',
    ],
  ]
}

/**
 * The id is that of the closing being cancelled, not of the company; whoever renders this must
 * already have a closing in hand.
 */
export function CancelarFechamento({ mes, id, aoFechar }: { mes: FechamentoDoMes; id: string; aoFechar: () => void }) {
  const [motivo, setMotivo] = useState('')
  const { pedir, ocupado } = usePedidoDoFechamento()
  // Spaces at the ends do not count. If the minimum were 15, " batida " would leave 15 − 6 = 9
  // missing. Past the minimum the number turns negative, so the tests ask for > 0 and not for a
  // difference from zero.
  const faltam = MINIMO_LETRAS_DO_MOTIVO - motivo.trim().length
  // The order matters: if the request fails, the await throws before aoFechar, and the window
  // stays open with the reason still typed.
  const cancelar = () =>
    pedir('cancelar o fechamento', async () => {
      // The reason goes as it was typed; trimming serves only the count above.
      await mudarFechamento({ id, acao: 'reabrir', motivo })
      aoFechar()
      return 'Competência reaberta — o motivo ficou gravado.'
    })

  const titulo = `Cancelar o fechamento de ${rotuloDaCompetencia(mes.competencia)}`
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={titulo}
      sair="Voltar"
      principal={{
        rotulo: 'Cancelar o fechamento',
        fazendo: 'Cancelando…',
        gravando: ocupado,
        disabled: faltam > 0,
        variante: 'perigo',
        aoClicar: cancelar,
      }}
    >
      <div className="flex flex-col gap-4 text-sm text-slate-700">
        <p>
          A folha de {mes.empresa?.nome ?? 'esta empresa'} volta a se recalcular com o cadastro e o ponto de hoje. Nada
          é apagado: o fechamento atual fica no histórico do mês, com o seu nome e o motivo.
        </p>
        <ul className="flex flex-col gap-2">
          {consequencias(mes).map(([gravidade, texto]) => (
            <li key={texto} className="flex gap-2">
              <IconeDeGravidade gravidade={gravidade} className="mt-0.5" />
              {texto}
            </li>
          ))}
        </ul>
        <CampoForm
          label="Por que precisa cancelar? (fica gravado no histórico)"
          hint={faltam > 0 ? `Mínimo de ${MINIMO_LETRAS_DO_MOTIVO} letras (faltam ${faltam}).` : 'Motivo ok.'}
        >
          <CaixaDeTexto
            value={motivo}
            aoMudar={setMotivo}
            maxLength={MAXIMO_LETRAS_DO_MOTIVO}
            placeholder="Ex.: batida do dia 12 corrigida depois do fechamento; a hora extra da Ana mudou."
          />
        </CampoForm>
      </div>
    </Janela>
  )
}
