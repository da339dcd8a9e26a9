/*
 * Shows the main key and the optional rules with their state, and lets those who may change
 * parameters compare, turn on or turn off each one. A button calls acionar, which tests the
 * change, asks for confirmation with numbers taken from the rows, and saves the resulting patch.
 * The texts and the change function of each switch come from INTERRUPTORES, so the flow is the
 * same for all of them. State is read from the config in tela, never kept here.
 */
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { usuarioAtual } from '@/sessao/atual'
import {
  chaveLigada,
  estadoDoInterruptor,
  type Interruptor,
  REGRAS_OPCIONAIS,
  type RegraOpcional,
} from '../../regua/chaves'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import { type AcaoDoInterruptor, INTERRUPTORES } from './interruptores'
import type { LinhaDaPessoa } from './linhasDasPessoas'

interface Props {
  tela: TelaDosSindicatos
  linhas: readonly LinhaDaPessoa[]
}

const SO_PARTE = 'Você só vê parte das pessoas: os números são só delas, e a mudança vale para todas.'

/**
 * Resolves to the success text after saving and to null when the user declines. A refused change
 * throws, which leaves it to gravar in the row to deal with.
 */
async function acionar(
  { tela: { config, salvar, pode }, linhas }: Props,
  qual: Interruptor,
  acao: AcaoDoInterruptor,
): Promise<string | null> {
  const interruptor = INTERRUPTORES[qual]
  // Computes the patch without saving it, reading the clock on each call. It runs twice, and the
  // second run can still refuse if the answer came after the date made the change invalid.
  function transicao() {
    const mudanca = interruptor.mudar({
      config,
      acao,
      quem: usuarioAtual()?.nome ?? null,
      agoraISO: agoraEmISO(),
      hoje: hoje(),
    })
    if ('erro' in mudanca) throw new Error(mudanca.erro)
    return mudanca.patch
  }
  // A recusa vem antes da pergunta; o instante gravado é o da resposta.
  transicao()
  const variosAcordosLigados = Boolean(estadoDoInterruptor(config, 'variosAcordos').ligadaEm)
  // feito is split off because it is the message for afterwards, not part of the question. The
  // slice keeps year and month: "2025-03-14" becomes "2025-03", which mesBr turns into 03/2025.
  const { feito, ...pergunta } = interruptor[acao]({ mes: mesBr(hoje().slice(0, 7)), linhas, variosAcordosLigados })
  // Goes only with turning on, since those are the messages that carry head counts. It comes
  // before the question's own aviso; with neither, aviso is an empty string.
  const soParte = acao === 'ligar' && !pode.verTodos && SO_PARTE
  const aviso = [soParte, pergunta.aviso].filter(Boolean).join(' ')
  if (!(await pedirConfirmacao({ ...pergunta, aviso }))) return null
  await salvar(transicao())
  return feito
}

/**
 * The order of the tests matters because ligadaEm and sombraDesde can both be set: being on wins
 * over comparing, and being on without effect wins over both.
 */
function Estado({ ligadaEm, ligadaPor, sombraDesde, sombraPor, semEfeito }: RegraOpcional & { semEfeito: boolean }) {
  if (ligadaEm && semEfeito) return <Selo tom="atencao">Ligada, mas sem efeito</Selo>
  if (ligadaEm)
    return (
      <Selo tom="ok" title={ligadaPor ?? undefined}>
        Ligada em {diaBr(ligadaEm)}
      </Selo>
    )
  return sombraDesde ? (
    <Selo tom="info" title={sombraPor ?? undefined}>
      Comparando desde {mesBr(sombraDesde)}
    </Selo>
  ) : (
    <Selo>Desligada</Selo>
  )
}

/**
 * The state decides the buttons: comparing is offered at any time, turning on only after a
 * comparison has begun, and turning off only while the switch is on.
 */
function LinhaDoInterruptor({ qual, ...props }: Props & { qual: Interruptor }) {
  const { gravar, gravando } = useGravacao()
  const { config, pode } = props.tela
  const { nome, oQueFaz, oQueSeFazia } = INTERRUPTORES[qual]
  const estado = estadoDoInterruptor(config, qual)
  // A switch has effect only while the main key counts for the current month, and this also holds
  // for the key itself. The several agreements need the sum turned on as well.
  const semEfeito =
    !chaveLigada(config, hoje().slice(0, 7)) ||
    (qual === 'variosAcordos' && !estadoDoInterruptor(config, 'soma').ligadaEm)
  // While an action is being saved, gravando disables the buttons of the row, so a second click
  // cannot start another one.
  const botao = (acao: AcaoDoInterruptor, rotulo: string, discreto?: boolean) => (
    <Botao
      variante={discreto ? 'fantasma' : 'secundario'}
      disabled={gravando}
      onClick={() =>
        gravar(
          () => acionar(props, qual, acao),
          qual === 'chave' && acao === 'comparar' ? 'começar a comparação' : oQueSeFazia,
        )
      }
    >
      {rotulo}
    </Botao>
  )
  return (
    <section aria-label={nome} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5 text-sm">
      <div className="min-w-0 flex-1 basis-64 font-medium">
        <ComApoio apoio={[oQueFaz]}>{nome}</ComApoio>
      </div>
      <Estado {...estado} semEfeito={semEfeito} />
      {pode.mudarParametros && (
        <div className="flex flex-wrap gap-2">
          {estado.sombraDesde ? botao('comparar', 'Comparar de novo', true) : botao('comparar', 'Começar a comparação')}
          {estado.ligadaEm
            ? botao('desligar', 'Desligar')
            : estado.sombraDesde && botao('ligar', qual === 'chave' ? 'Virar a chave' : 'Ligar')}
        </div>
      )}
    </section>
  )
}

export function PainelDosInterruptores(props: Props) {
  // Counts every optional rule with ligadaEm set, including those whose row says they have no
  // effect.
  const ligadas = REGRAS_OPCIONAIS.filter(regra => estadoDoInterruptor(props.tela.config, regra).ligadaEm).length
  return (
    <Cartao className="px-4 py-1">
      <LinhaDoInterruptor qual="chave" {...props} />
      <details className="border-t border-slate-100">
        <summary className="cursor-pointer py-2.5 text-sm text-slate-700">
          Regras opcionais: {ligadas} de {REGRAS_OPCIONAIS.length} ligadas
        </summary>
        <div className="divide-y divide-slate-100">
          {REGRAS_OPCIONAIS.map(regra => (
            <LinhaDoInterruptor key={regra} qual={regra} {...props} />
          ))}
        </div>
      </details>
    </Cartao>
  )
}
