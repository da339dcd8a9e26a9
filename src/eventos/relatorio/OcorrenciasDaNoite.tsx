/*
 * Keeps the occurrence log of an event: a form to register new entries, and the list of those
 * already made, with the last group first. Registering and rectifying both go through
 * registrarOcorrencia, wrapped in the same gravar, so that one saving state covers the whole
 * screen. Entries come from a collection query filtered by the event, and agruparOcorrencias
 * places rectifications with their occurrence. Users without the right to register see the list
 * alone.
 */
import { onde } from '@nuvem/cliente/banco'
import { X } from 'lucide-react'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { agruparOcorrencias } from '../ocorrencias/agruparOcorrencias'
import { TIPOS_DE_OCORRENCIA, tipoDeOcorrencia } from '../ocorrencias/tiposDeOcorrencia'
import { usePelaMetade } from '../ocorrencias/usePelaMetade'
import type { Evento } from '../tipos'
import type { OcorrenciaDoEvento } from '../tiposDaNoite'
import { registraOcorrencia } from './direitos'
import { quandoEQuem } from './OcorrenciaNoRelatorio'
import { fraseDoRegistro, registrarOcorrencia } from './registrarOcorrencia'

/**
 * The starting form, and what it returns to after a successful registration. The cast on foto is
 * needed because a bare null would give a type that later refuses the photo's string.
 */
const EM_BRANCO = { texto: '', tipo: '', foto: null as string | null }

/** O livro da noite: só se acrescenta. Quem errou registra a retificação, e os dois textos ficam. */
export function OcorrenciasDaNoite({ evento }: { evento: Evento }) {
  const { ator } = useAuth()
  // The remaining fields of the read go to estadoDasLeituras. This matters when data is empty,
  // since the screen has to tell a read still in progress from a night without occurrences.
  const { data, ...leitura } = useCollection('eventos_ocorrencias', onde('eventoId', '==', evento.id))
  // The event's id is part of the key, which tells the drafts of two nights apart.
  const [form, setForm] = usePelaMetade(`ocorrência ${evento.id}`, EM_BRANCO)
  // Spaces alone do not count as text: "   " trims to nothing and yields the message.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    texto: !form.texto.trim() && 'Escreva o que aconteceu.',
  }))
  const { gravar, gravando } = useGravacao()
  // Only text or a photo counts as something to lose. A class chosen on its own does not trigger
  // the question on leaving.
  usePerguntaAoSair({ alterada: !!(form.texto.trim() || form.foto), salvando: gravando })
  const pode = !!ator && registraOcorrencia(ator)
  const autorNome = ator?.nome ?? ''

  // Validates, builds the record, saves, and clears the form last. A failure at any of the earlier
  // steps leaves what was typed in place.
  async function registrar() {
    if (cobrarErros()) return
    const { tipo, ...dados } = form
    // An empty class is left out of the record altogether, because spreading an empty string adds
    // no keys. The occurrence then reaches the report unclassified, and a class can be picked
    // there.
    const registro = { ...dados, autorNome, ...(tipo && { tipo }) }
    const feito = await gravar(async () => {
      const desfecho = await registrarOcorrencia(evento, registro)
      // A rejected outcome gives null in place of a success phrase, and the line after gravar
      // relies on that difference.
      return desfecho.rejeitado ? null : fraseDoRegistro(desfecho, 'Ocorrência registrada.')
    }, 'registrar a ocorrência')
    // Clearing before this check would lose the text and photo of a registration that did not go
    // through.
    if (feito) setForm(EM_BRANCO)
  }

  // Asks for the correction with the original text in view, then saves it as a record of its own.
  // It does not touch the form above, so a half-written occurrence survives a rectification.
  async function retificar({ id, texto: original }: OcorrenciaDoEvento) {
    const texto = await pedirTexto({
      titulo: 'Retificar a ocorrência',
      tom: 'info',
      mensagem: 'O registro original não muda: a retificação fica logo abaixo dele.',
      detalhes: [{ rotulo: 'Registro original', valor: original }],
      rotulo: 'O que se corrige',
      minimo: 3,
      maximo: 4_000,
      confirmar: 'Registrar a retificação',
    })
    // Without a text there is nothing to register, so it stops before gravar.
    if (!texto) return
    await gravar(async () => {
      // retificaId is what ties the new record to the original. No class is sent, and the closing
      // screen skips records with retificaId when it looks for unclassified ones.
      const desfecho = await registrarOcorrencia(evento, { texto, autorNome, retificaId: id })
      return desfecho.rejeitado ? null : fraseDoRegistro(desfecho, 'Retificação registrada.')
    }, 'registrar a retificação')
  }

  // The groups are reversed into a new array, but the rectifications inside each keep their order
  // and read downwards from the original. Since gravando is shared, a save in progress disables
  // the register button and the rectify button of each entry, which prevents a second press from
  // sending twice.
  return (
    <div className="flex flex-col gap-4">
      {pode && (
        <section className="cartao flex flex-col gap-3">
          <CampoForm label="O que aconteceu" required error={erros.texto}>
            <CaixaDeTexto
              rows={3}
              maxLength={4_000}
              value={form.texto}
              aoMudar={texto => setForm({ ...form, texto })}
            />
          </CampoForm>
          <CampoForm label="Classe">
            <Selecao
              opcoes={TIPOS_DE_OCORRENCIA}
              vazio="Classificar depois"
              value={form.tipo}
              aoEscolher={tipo => setForm({ ...form, tipo })}
            />
          </CampoForm>
          {form.foto && (
            <div className="relative self-start">
              <img src={form.foto} alt="Foto desta ocorrência" className="max-h-48 rounded-md" />
              <BotaoIcone
                title="Tirar a foto"
                className="absolute top-1 right-1 bg-white"
                onClick={() => setForm({ ...form, foto: null })}
              >
                <X aria-hidden size={16} />
              </BotaoIcone>
            </div>
          )}
          <div className="flex flex-wrap gap-2">
            <BotaoDeFoto
              aoEscolher={arquivo =>
                void gravar(async () => {
                  // The image is compressed before it enters the form, so both the preview and the
                  // saved record use the smaller version.
                  const foto = await comprimirFoto(arquivo)
                  // Uses the updater form because compression takes time. Spreading the form
                  // captured at the click would undo whatever the user typed meanwhile: text grown
                  // from "Briga" to "Briga no bar" would fall back to "Briga".
                  setForm(atual => ({ ...atual, foto }))
                  // Nothing has been registered yet; the photo only waits in the form until
                  // registrar sends it.
                  return null
                }, 'abrir a foto')
              }
            >
              Foto da ocorrência
            </BotaoDeFoto>
            <Botao disabled={gravando} onClick={() => void registrar()}>
              Registrar ocorrência
            </Botao>
          </div>
        </section>
      )}
      {!data.length && (
        <AguardarLeitura leitura={estadoDasLeituras(leitura)} oQue="as ocorrências">
          <Vazio titulo="Nenhuma ocorrência nesta noite" />
        </AguardarLeitura>
      )}
      <ul className="flex flex-col gap-3 text-sm">
        {agruparOcorrencias(data)
          .toReversed()
          .map(({ ocorrencia, retificacoes }) => (
            <li key={ocorrencia.id} className="cartao flex flex-col gap-2">
              <p className="text-xs text-slate-600">
                {[quandoEQuem(ocorrencia), tipoDeOcorrencia(ocorrencia.tipo)?.rotulo].filter(Boolean).join(' · ')}
              </p>
              <p className="whitespace-pre-line text-slate-900">{ocorrencia.texto}</p>
              {ocorrencia.foto && (
                <img src={ocorrencia.foto} alt="Foto da ocorrência" className="max-h-72 self-start rounded-md" />
              )}
              {retificacoes.map(retificacao => (
                <div key={retificacao.id} className="rounded-md border border-amber-200 bg-amber-50 p-2">
                  <p className="text-xs text-slate-700">
                    <b>Retificação</b> {quandoEQuem(retificacao)}
                  </p>
                  <p className="whitespace-pre-line">{retificacao.texto}</p>
                </div>
              ))}
              {pode && (
                <Botao
                  variante="fantasma"
                  className="self-start"
                  disabled={gravando}
                  onClick={() => void retificar(ocorrencia)}
                >
                  Retificar
                </Botao>
              )}
            </li>
          ))}
      </ul>
    </div>
  )
}
