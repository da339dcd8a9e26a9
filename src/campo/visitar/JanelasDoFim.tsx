/*
 * Two windows for ending a route: one takes the final dashboard photo with its km, the other asks
 * the base to close the route with posts left incomplete. Both keep a draft in local state and
 * hand it to a callback of the parent, which does the actual work and rejects with an Error whose
 * message is shown as it stands.
 */
import { useState } from 'react'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { CampoDoPainel, type LeituraDoPainel, PAINEL_VAZIO } from './CampoDoPainel'
import type { ExecucaoVisita } from './visitaEstado'
import { lerPainelDaRota, validarPainelDaRota } from './visitaPainel'

interface PropsDoPainel {
  execucao: ExecucaoVisita
  obterGeo: () => PosicaoDoAparelho | null
  /** Lança a frase do que falhou. */
  aoGuardar: (leitura: LeituraDoPainel) => Promise<void>
  /**
   * Reached from a button that exists only when the route has a fleet car, and that is disabled
   * while the km is being saved.
   */
  aoDevolver: () => void
  aoFechar: () => void
}

export function PainelFinal({ execucao, obterGeo, aoGuardar, aoDevolver, aoFechar }: PropsDoPainel) {
  const [leitura, setLeitura] = useState(PAINEL_VAZIO)
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  // The reading at the start sets the floor for this one: if it was 45200 km, the field gets 45200
  // as `kmMinimo`, and with no readable start it gets null.
  const { veiculo, rotaNome, supervisorNome, painelInicio } = execucao
  // Takes just the first problem found. It disables the main button and appears under the field,
  // so a second problem shows once the first is solved; with none, `falta` is undefined and the
  // button works.
  const [falta] = validarPainelDaRota(leitura)
  const guardar = () =>
    gravar(async () => {
      // Without this await, a failed save would escape `gravar` and count as done.
      await aoGuardar(leitura)
      return ''
    })
  return (
    <Janela
      open
      title="Foto do painel com o km"
      subtitulo="Para fechar a rota"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Guardar o km', fazendo: 'Guardando…', gravando, disabled: !!falta, aoClicar: guardar }}
    >
      <div className="flex flex-col gap-4">
        <CampoDoPainel
          momento="fim"
          placa={veiculo?.placa || 'veículo próprio'}
          kmMinimo={lerPainelDaRota(painelInicio)?.km ?? null}
          local={rotaNome || 'Rota de visitas'}
          extra={`Supervisor: ${supervisorNome}`}
          obterGeo={obterGeo}
          valor={leitura}
          aoMudar={setLeitura}
        />
        {falta && <p className="text-sm text-slate-600">{falta}</p>}
        {veiculo && (
          <div className="border-t border-slate-200 pt-4">
            <Botao variante="secundario" className="min-h-12 w-full" disabled={gravando} onClick={aoDevolver}>
              Vou devolver o {veiculo.placa} agora
            </Botao>
            <p className="mt-1 text-xs text-slate-600">
              A vistoria de devolução já leva a foto do painel: não precisa tirar duas.
            </p>
          </div>
        )}
      </div>
    </Janela>
  )
}

/**
 * Listed in this order, since the select gets `ordenar={false}`, which keeps 'Outro motivo' last.
 */
const MOTIVOS = [
  'Posto fechado ou sem acesso',
  'Sem ninguém para assinar',
  'Chamado para outra ocorrência',
  'Trânsito ou problema com o veículo',
  'Falta de tempo',
  'Outro motivo',
]

interface PropsDoPedido {
  /**
   * 1 reads "1 posto ficou"; other numbers, 0 included, take the plural.
   */
  incompletos: number
  aoPedir: (motivo: string, justificativa: string) => Promise<string>
  aoFechar: () => void
}

export function PedidoDeEncerrar({ incompletos, aoPedir, aoFechar }: PropsDoPedido) {
  const [motivo, setMotivo] = useState('')
  const [justificativa, setJustificativa] = useState('')
  return (
    <JanelaDeAcao
      title="Encerrar sem completar"
      subtitulo={`${incompletos} ${incompletos === 1 ? 'posto ficou' : 'postos ficaram'} sem completar`}
      fraseDoErro={erro => (erro as Error).message}
      principal={{
        rotulo: 'Enviar à base',
        oQueSeFazia: 'pedir o encerramento',
        // The promise is returned so that `JanelaDeAcao` receives both the final string and the
        // failure.
        fazer: () => aoPedir(motivo, justificativa),
      }}
      aoFechar={aoFechar}
    >
      <div className="flex flex-col gap-3">
        <p className="text-sm text-slate-700">A base lê o que aconteceu e aprova, ou pede que você continue a rota.</p>
        <CampoForm label="Motivo">
          <Selecao value={motivo} vazio="Escolha" opcoes={MOTIVOS} ordenar={false} aoEscolher={setMotivo} />
        </CampoForm>
        <CampoForm label="Justificativa" required>
          <CaixaDeTexto rows={4} maxLength={1000} value={justificativa} aoMudar={setJustificativa} />
        </CampoForm>
      </div>
    </JanelaDeAcao>
  )
}
