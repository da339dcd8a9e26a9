/*
 * Shows one inspection in a drawer and lets whoever has the right confirm it with a signature or
 * refuse it with a reason. The outer component reads the document by id and handles loading,
 * failure and absence; once data arrives, it is parsed and handed to the inner component, which
 * works out the viewer's rights and renders the drawing, the facts and the signatures. Both
 * decisions go through the same `decidir`, and the drawer closes after one that succeeded. The
 * position lookup is started before the person signs or types, so it runs alongside them. PDF
 * download and opening maintenance for new damage are separate actions that leave the drawer open.
 */
import { Check, Download, Wrench, X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { dataHoraBr } from '@/data/calendario/textos'
import { seTiverAcesso } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { ParaConferir } from '@/data/offline/ParaConferir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { Ator } from '@/sessao/permissoes/ator'
import { cuidaDaFrota, registrouAVistoria } from '../direitos'
import { fraseDaFalha } from '../falhas'
import { textoDoTanque } from '../regras/nivelDoTanque'
import { comMilhares } from '../regras/valores'
import {
  compararComAnterior,
  fraseDaEntrega,
  fraseDosItens,
  lerVistoria,
  rotuloDaFinalidade,
  rotuloDoTipoDeVistoria,
} from '../regras/vistoria'
import type { Vistoria } from '../tipos'
import type { Frota } from '../useFrota'
import type { ResumoDoUso } from '../usos/resumo'
import { confirmacaoEmTexto, kmEmTexto, textoDaPosicao } from '../usos/textos'
import { abrirManutencaoDaAvaria } from './abrirManutencaoDaAvaria'
import { EstadoDoCarro, FotoDaVistoria } from './EstadoDoCarro'
import { fotosDaVistoria } from './fotosDaVistoria'
import { confirmacaoDe, podeDecidir } from './quadro'
import { fraseDaConfirmacao, TONS_DA_CONFIRMACAO } from './tons'
import { useDecisaoDaVistoria } from './useDecisaoDaVistoria'
import { usePdfDaVistoria } from './usePdfDaVistoria'

/**
 * What the screen passes down unchanged. The outer component adds the id and the inner one swaps
 * it for the parsed inspection.
 */
interface Props {
  ator: Ator
  /**
   * Source of both the vehicle list and the configuration that the decision rules receive.
   */
  frota: Frota
  /** O uso a que a vistoria pertence, se está no período da tela. */
  usoDe: (vistoriaId: string) => ResumoDoUso | null
  /**
   * Called when the drawer is dismissed in either component, and also after a decision that went
   * through.
   */
  aoFechar: () => void
}

/** Por id: o endereço pode nomear uma vistoria de fora do período. */
export function VistoriaAberta({ id, ...resto }: Props & { id: string }) {
  // `data` and `semCopia` are taken out and what remains of the read state goes through
  // `seTiverAcesso`, so `carregando` and `erro` below are its version of them, not the raw ones.
  const { data, semCopia, ...leitura } = useDoc('vistorias', id)
  const { carregando, erro } = seTiverAcesso(leitura)
  // Data wins over the other states: once there is a document it is shown, even if the read also
  // reports loading or an error.
  if (data) return <DetalheDaVistoria vistoria={lerVistoria(data, id)} {...resto} />
  // Without data there are three outcomes, and their order matters. Loading is tested first, so
  // neither message appears too early; then a missing copy or an error says the inspection could
  // not be read; what is left means the read finished and found nothing.
  return (
    <Gaveta aberto aoFechar={resto.aoFechar} titulo="Vistoria">
      {carregando ? (
        <Esqueleto linhas={6} altura="h-10" />
      ) : semCopia || erro ? (
        <Aviso gravidade="impede">Não consegui ler esta vistoria agora. Tente de novo quando houver sinal.</Aviso>
      ) : (
        <Vazio titulo="Não achei esta vistoria." dica="Ela não existe, ou é de um carro que você não acompanha." />
      )}
    </Gaveta>
  )
}

/**
 * One label and value row, which vanishes when its value is falsy, so callers can pass an empty
 * string, null or false without testing first. This works for a single child expression. The
 * mileage row has two children, which arrive as an array and are therefore truthy, so that row
 * stays and needs its own "Não informada".
 */
const Fato = ({ rotulo, children }: { rotulo: string; children: ReactNode }) =>
  children && (
    <div className="grid grid-cols-[8rem_minmax(0,1fr)] gap-2 py-1.5">
      <dt className="text-slate-600">{rotulo}</dt>
      <dd className="min-w-0 break-words">{children}</dd>
    </div>
  )

/**
 * Keyed by the `confianca` of the panel reading; a new confidence level needs an entry here or the
 * sentence would end in "undefined".
 */
const CONFIANCA = { alta: 'com certeza', media: 'com alguma dúvida', baixa: 'com muita dúvida' }

/**
 * Turns the reading of the panel photo into one sentence, from the least to the most usable case:
 * no reading, a photo of something else, a panel with no legible km, and a km with its confidence.
 * With no reading and no reason for skipping it, the result is that empty reason, so no text
 * appears. A km of 0 still counts as read because the test is against null. A `confianca` of
 * "media" ends the sentence with "com alguma dúvida".
 */
function leituraDoPainel({ leituraDoPainel: leitura, leituraDoPainelPulada }: Vistoria): string {
  if (!leitura) return leituraDoPainelPulada && `Não foi lida: ${leituraDoPainelPulada}`
  if (!leitura.ehPainel) return `A foto não mostra o painel: ${leitura.oQueAparece || 'outra coisa'}.`
  if (leitura.km === null) return 'O km não se lê na foto.'
  return `${comMilhares(leitura.km)} km na foto, ${CONFIANCA[leitura.confianca]}.`
}

/**
 * Lists the recorded facts, leaning on the row component to drop whatever was not filled in. Older
 * inspections' `itensAntigos` and the configured `perguntas` each add their own rows, labelled by
 * item name or question text.
 */
function Fatos({ vistoria }: { vistoria: Vistoria }) {
  // A non-null `kmOriginal` is what marks the mileage as corrected. The author and reason then
  // come from the first entry of `correcoesKm`, and the optional access keeps an empty list from
  // breaking the row.
  const { tipo, km, kmOriginal, correcoesKm, combustivelPct, limpezaInterna, limpezaExterna, geo, perguntas } = vistoria
  // Either half may be empty. Falsy halves are filtered out before joining, so with just the
  // inside filled in the row reads "dentro …" with no stray comma, and with neither it disappears.
  const limpeza = [limpezaInterna && `dentro ${limpezaInterna}`, limpezaExterna && `fora ${limpezaExterna}`]
  const { texto, detalhe } = confirmacaoEmTexto(vistoria)
  // Blanking `partes` in a copy leaves out the photos tied to car parts, which are shown beside
  // their damage instead. The sentence about the panel reading sits inside this row, so with no
  // photo here it is not shown either.
  const doPainel = fotosDaVistoria({ ...vistoria, partes: {} })
  return (
    <dl className="divide-y divide-slate-100 text-sm">
      <Fato rotulo="Quem registrou">{vistoria.motoristaNome || 'Sem nome'}</Fato>
      <Fato rotulo="Quando">{dataHoraBr(vistoria.em)}</Fato>
      <Fato rotulo="Quilometragem">
        {kmEmTexto(km) || 'Não informada'}
        {kmOriginal !== null && (
          <span className="block text-xs text-slate-600">
            Era {kmEmTexto(kmOriginal)}, corrigida por {correcoesKm[0]?.porNome || 'quem cuida da frota'}:{' '}
            {correcoesKm[0]?.motivo}
          </span>
        )}
      </Fato>
      <Fato rotulo="Painel">
        {doPainel.length > 0 && (
          <span className="flex items-center gap-3">
            {doPainel.map(caminho => (
              <FotoDaVistoria key={caminho} caminho={caminho} descricao="painel" />
            ))}
            <span className="text-slate-600">{leituraDoPainel(vistoria)}</span>
          </span>
        )}
      </Fato>
      <Fato rotulo="Combustível">{textoDoTanque(combustivelPct)}</Fato>
      <Fato rotulo="Limpeza">{limpeza.filter(Boolean).join(', ')}</Fato>
      <Fato rotulo="Itens">{fraseDosItens(vistoria.itensDoVeiculo, vistoria.itensPrevistos)}</Fato>
      {vistoria.itensAntigos.map(({ nome, ok }) => (
        <Fato key={nome} rotulo={nome}>
          {ok ? 'Em ordem' : 'Com problema'}
        </Fato>
      ))}
      <Fato rotulo="Entrega">{fraseDaEntrega(vistoria)}</Fato>
      {tipo === 'Retirada' && <Fato rotulo="Para quê">{rotuloDaFinalidade(vistoria.finalidade)}</Fato>}
      {perguntas.map(({ id, texto: pergunta }) => {
        // A question with no answer gives undefined and its row is dropped. Any `situacao` other
        // than "ok" is worded as a problem followed by the observation.
        const resposta = vistoria.respostas[id]
        return (
          <Fato key={id} rotulo={pergunta}>
            {resposta && (resposta.situacao === 'ok' ? 'Em ordem' : `Com problema: ${resposta.observacao}`)}
          </Fato>
        )
      })}
      <Fato rotulo="Observações">{vistoria.observacoes}</Fato>
      <Fato rotulo="Posição">{textoDaPosicao(geo)}</Fato>
      <Fato rotulo="Confirmação">{texto + detalhe}</Fato>
    </dl>
  )
}

/**
 * Signatures live in a separate collection under the inspection's own id. When the driver has not
 * signed, null is passed in place of that id.
 */
function Assinaturas({ vistoria }: { vistoria: Vistoria }) {
  const { data, ...leitura } = useDoc('frota_assinaturas', vistoria.assinadaPeloMotorista ? vistoria.id : null)
  if (seTiverAcesso(leitura).erro) return <Aviso>Não consegui ler as assinaturas desta vistoria agora.</Aviso>
  // The optional access covers a document that has not arrived or does not exist: both drawings
  // are then undefined, no figure is rendered and the `empty:hidden` grid takes no space. The
  // driver's signature comes first, the approver's second.
  const assinadas = [
    { nome: vistoria.motoristaNome, desenho: data?.motorista },
    { nome: vistoria.aprovadorNome, desenho: data?.aprovador },
  ]
  return (
    <div className="grid grid-cols-2 gap-3 empty:hidden">
      {assinadas.map(
        ({ nome, desenho }, i) =>
          desenho && (
            <figure key={i} className="rounded-md border border-slate-200 p-2 text-center text-xs text-slate-600">
              <img
                src={desenho}
                alt={`Assinatura de ${nome || 'quem registrou'}`}
                className="mx-auto h-16 object-contain"
              />
              <figcaption>{nome}</figcaption>
            </figure>
          ),
      )}
    </div>
  )
}

/**
 * Holds the decision flow for a parsed inspection. `pode` is computed once and used both to show
 * the buttons and to feed the decision hook, so the two work from the same answer.
 */
function DetalheDaVistoria({ vistoria, ator, frota, usoDe, aoFechar }: Props & { vistoria: Vistoria }) {
  // Undefined when the vehicle is not in the loaded list; the rules below receive it as is, and
  // the title does not depend on it because plate and model come from the inspection.
  const veiculo = frota.veiculos.find(({ id }) => id === vistoria.veiculoId)
  const pode = podeDecidir(ator, vistoria, veiculo, frota.config)
  const confirmacao = confirmacaoDe(vistoria, ator, frota, veiculo)
  const { decidir, gravando, procurarPosicao } = useDecisaoDaVistoria(vistoria, ator, pode)
  const { baixar, montando } = usePdfDaVistoria()
  // Kept apart from the decision's own `gravando`, so saving a maintenance record does not disable
  // the confirm and refuse buttons.
  const daOficina = useGravacao({ frase: fraseDaFalha('Não consegui abrir a manutenção') })
  const [assinando, setAssinando] = useState(false)

  // New damage exists only relative to an earlier inspection. Without `comparadaCom` the list
  // stays empty, which hides the maintenance menu even if parts are marked as damaged.
  const novas = vistoria.comparadaCom ? compararComAnterior(vistoria.comparadaCom, vistoria).novas : []
  // Whoever registered the inspection gets no refuse button but may still confirm when `pode`
  // allows it; the signature pad then warns that it will be marked as their own.
  const propria = registrouAVistoria(ator, vistoria)
  // The two menu items differ just in this flag: true records the defect while the car keeps
  // running, false sends it to the workshop.
  const abrirManutencao = (podeRodar: boolean) =>
    daOficina.gravar(() => abrirManutencaoDaAvaria(vistoria, novas, podeRodar, ator))

  // The pad closes whatever `decidir` answers, but the drawer closes only on a truthy answer.
  // After a failure the person is back on the inspection and can press confirm again.
  async function assinar(assinatura: string) {
    const feito = await decidir({ aprovada: true, assinatura })
    setAssinando(false)
    if (feito) aoFechar()
  }
  async function recusar() {
    // Deliberately not awaited: the lookup runs while the reason is being typed, and waiting for
    // it would delay the prompt. It has already started even if the person then cancels.
    void procurarPosicao()
    const motivo = await pedirTexto({
      titulo: 'Recusar esta vistoria?',
      mensagem: 'O motivo fica no registro, com o seu nome e a hora.',
      tom: 'perigo',
      rotulo: 'Motivo',
      minimo: 5,
      maximo: 500,
      confirmar: 'Recusar a vistoria',
    })
    // A null reason means the prompt was cancelled, and the short circuit then skips the decision.
    // Otherwise the drawer closes only if the refusal was accepted.
    if (motivo !== null && (await decidir({ aprovada: false, assinatura: null, motivo }))) aoFechar()
  }

  const rodape = (
    <>
      <Botao
        variante="secundario"
        icone={<Download aria-hidden size={16} />}
        disabled={montando}
        onClick={() => baixar(vistoria, usoDe(vistoria.id))}
      >
        {montando ? 'Montando…' : 'PDF'}
      </Botao>
      {pode && !propria && (
        <Botao variante="secundario" icone={<X aria-hidden size={16} />} disabled={gravando} onClick={recusar}>
          Recusar
        </Botao>
      )}
      {pode && (
        <Botao
          icone={<Check aria-hidden size={16} />}
          disabled={gravando}
          onClick={() => {
            // Same order as in refusing: the lookup starts first and the pad opens at once, so the
            // time spent signing is also time for the position to arrive.
            void procurarPosicao()
            setAssinando(true)
          }}
        >
          {vistoria.tipo === 'Devolução' ? 'Dar baixa e assinar' : 'Confirmar e assinar'}
        </Botao>
      )}
    </>
  )
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={`${rotuloDoTipoDeVistoria[vistoria.tipo]} · ${vistoria.placa || vistoria.modelo || 'veículo'}`}
      subtitulo={vistoria.modelo}
      rodape={rodape}
    >
      <div className="flex flex-col gap-4">
        <Selo tom={TONS_DA_CONFIRMACAO[confirmacao.tom]} quebra>
          {fraseDaConfirmacao(confirmacao)}
        </Selo>
        <ParaConferir pontos={vistoria.paraConferir} />
        {novas.length > 0 && cuidaDaFrota(ator) && (
          <div className="self-start">
            <MenuDeAcoes
              rotulo="Tratar a avaria nova"
              alinhar="esquerda"
              icone={<Wrench aria-hidden size={16} />}
              itens={[
                {
                  id: 'roda',
                  rotulo: 'Anotar o defeito',
                  descricao: 'O carro continua rodando.',
                  aoClicar: () => abrirManutencao(true),
                },
                {
                  id: 'oficina',
                  rotulo: 'Mandar para a oficina',
                  descricao: 'Ninguém o retira até a baixa.',
                  aoClicar: () => abrirManutencao(false),
                },
              ]}
            />
          </div>
        )}
        <EstadoDoCarro vistoria={vistoria} />
        <Fatos vistoria={vistoria} />
        <Assinaturas vistoria={vistoria} />
      </div>
      {assinando && (
        <AssinaturaPad
          titulo={vistoria.tipo === 'Devolução' ? 'Dar baixa na devolução' : 'Confirmar a vistoria'}
          subtitulo={propria ? 'Você registrou esta vistoria: fica marcado como baixa própria.' : undefined}
          confirmarLabel="Assinar"
          aoConfirmar={assinar}
          aoCancelar={() => setAssinando(false)}
        />
      )}
    </Gaveta>
  )
}
