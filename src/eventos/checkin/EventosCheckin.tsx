/*
 * Runs the check-in of a night from an ordinary screen: picks the night, recognises faces,
 * registers entries and shows who is there. Events, attendances, staff files and faces are read
 * separately and narrowed to the chosen night. A match from the camera goes through `identificar`,
 * which finds the staff file, calls `registrarNoCheckin` and shows the outcome. The user's rights
 * decide whether the camera, the quick registration and the scheduling link appear.
 */
import { onde } from '@nuvem/cliente/banco'
import { Camera, CameraOff, UserPlus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useModelosDoRosto } from '@/data/rosto/useModelosDoRosto'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { candidatosDe } from '@/ponto/bater/atendimento'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { useOntem } from '@/shell/aparelho/useOntem'
import { linkParaEditar } from '../agenda/linkParaEditar'
import { nomeDaNoite } from '../aovivo/eventoAoVivo'
import { cuidaDaOperacao } from '../direitos'
import { ConferenciaDaCasa } from '../equipe/ConferenciaDaCasa'
import { useEventosConfig } from '../noite/useEventosConfig'
import { aprenderComORosto } from '../porta/aprenderComORosto'
import { estaEncerrado, noitesDaPorta } from '../porta/noitesDaPorta'
import type { RostoAchado } from '../porta/useProcuraDoRosto'
import { CameraDoCheckin } from './CameraDoCheckin'
import { JanelaDoCadastroRapido } from './JanelaDoCadastroRapido'
import { registrarNoCheckin } from './registrarNoCheckin'

/** O check-in de uma noite sem o tablet da porta. */
export function EventosCheckin() {
  const { ator, uid } = useAuth()
  const desde = useOntem()
  const agora = useAgora(15_000)
  const modelos = useModelosDoRosto()
  const { cfg } = useEventosConfig()
  // Both ends are included, which makes three dates: if `desde` is the 10th, events from the 10th
  // to the 12th are read. Attendances below share the same lower limit.
  const eventos = useCollection('eventos', onde('data', '>=', desde), onde('data', '<=', somarDias(desde, 2)))
  const presencas = useCollection('eventos_presencas', onde('data', '>=', desde))
  const { data: prestadores, ...dasFichas } = useCollection('prestadores')
  const { data: casas } = useCollection('eventos_locais')
  // The rest of each reading, without its data, is kept apart so that `faltaLer` can join the
  // state of both.
  const { data: rostos, ...dosRostos } = useCollection('biometria_eventos', onde('ativo', '==', true))
  // Sem todos os rostos, a mesma pessoa ganharia outra ficha.
  const faltaLer = oQueFaltaLer(estadoDasLeituras(dasFichas, dosRostos))
  const [filtros, filtrar] = useFiltrosDaTela({ evento: '' })
  const [aberta, abrirCamera] = useState(false)
  const [cadastrando, setCadastrando] = useState(false)
  // Reaches the camera as `ocupada`, so a second match is not passed on while an entry is being
  // written.
  const [registrando, setRegistrando] = useState(false)
  const [ultimo, setUltimo] = useState<{ entrou: boolean; frase: string } | null>(null)

  // Depends on `agora`, so nights come and go as time passes, even when no event changes.
  const noites = useMemo(
    () => noitesDaPorta(eventos.data, agora).filter(evento => !estaEncerrado(evento)),
    [eventos.data, agora],
  )
  // An empty choice, or one whose night has left the list, falls back to the first night. It is
  // undefined only when the list is empty.
  const evento = noites.find(({ id }) => id === filtros.evento) ?? noites[0]
  const daNoite = useMemo(
    () => presencas.data.filter(({ eventoId }) => eventoId === evento?.id),
    [presencas.data, evento?.id],
  )
  const fichas = useMemo(() => mapaPorId(prestadores), [prestadores])
  const candidatos = useMemo(() => candidatosDe(rostos), [rostos])
  // Three separate rights follow: `cadastra` shows the quick registration, `registra` the camera,
  // and `escala` the link to the schedule, which also requires access to the events area.
  const cadastra = !!ator && atorPode(ator, 'inserir')
  const registra = cuidaDaOperacao(ator, 'inserir')
  const escala =
    !!ator && atorPode(ator, 'editar') && podeAbrir(ator.role, 'eventos', ator.permissoes, ator.isSuperAdmin)

  async function identificar(rosto: RostoAchado) {
    const { achado } = rosto
    const prestador = fichas.get(achado.candidate.funcionarioId)
    // A face whose staff file is not among those read registers nothing.
    if (!evento || !prestador) return
    setRegistrando(true)
    try {
      // `barraCnvVencida` is off only when the setting is exactly false; a missing setting keeps
      // the block on. The venue goes as null when it is not in the list read.
      const desfecho = await registrarNoCheckin({
        prestador,
        confianca: achado.confidence,
        evento,
        casa: casas.find(({ id }) => id === evento.localId) ?? null,
        presencas: daNoite,
        barraCnvVencida: cfg.bloquearCnvVencida !== false,
        uid: uid ?? '',
      })
      setUltimo(desfecho)
      // Learns from the face only after an accepted entry, and without waiting, so the next person
      // is not held up.
      if (desfecho.entrou) void aprenderComORosto(prestador.id, rosto, rostos)
    } catch (erro) {
      // A failure uses the same notice as a refused entry, so the operator sees it in the same
      // place.
      setUltimo({ entrou: false, frase: mensagemDeErro(erro, 'registrar a entrada') })
    } finally {
      // Runs on failure too; otherwise the camera would stay busy and pass no one else on.
      setRegistrando(false)
    }
  }

  if (eventos.erro) return <ErroComTentar mensagem={mensagemDeErro(eventos.erro, 'ler os eventos')} />
  // The skeleton appears only while there is no night to show; a reading in progress does not hide
  // one already on screen.
  if (eventos.carregando && !evento) return <Esqueleto linhas={3} altura="h-24" />
  // Opening the quick registration takes the check-in camera off the screen, which ends its loop;
  // it comes back when that window closes if `aberta` is still true. The button for it waits until
  // files and faces are read. `ConferenciaDaCasa` is keyed by the night's id, so changing nights
  // starts it afresh instead of carrying over local state.
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-3" data-sem-aviso>
        {noites.length > 1 && (
          <Selecao
            aria-label="Evento"
            value={evento?.id ?? ''}
            opcoes={noites.map(noite => ({ id: noite.id, nome: nomeDaNoite(noite) }))}
            aoEscolher={escolhido => {
              // The last outcome belongs to the night being left, so it is cleared along with the
              // switch.
              setUltimo(null)
              filtrar({ evento: escolhido })
            }}
          />
        )}
        {noites.length === 1 && <p className="font-semibold text-slate-900">{nomeDaNoite(evento!)}</p>}
        <span className="flex-1" />
        {evento && escala && <LinkDeRota to={linkParaEditar(evento.id)}>Escalar mais alguém</LinkDeRota>}
        {cadastra && (
          <Botao
            variante="secundario"
            icone={<UserPlus aria-hidden size={16} />}
            disabled={!!faltaLer}
            title={faltaLer ?? undefined}
            onClick={() => setCadastrando(true)}
          >
            Cadastro rápido
          </Botao>
        )}
      </div>
      {!evento && (
        <Vazio
          titulo="Nenhuma noite recebe a equipe agora."
          dica="O check-in abre quatro horas antes da apresentação da equipe."
        />
      )}
      {evento && (
        <div className="grid items-start gap-4 lg:grid-cols-2">
          {registra && (
            <section aria-label="Check-in pelo rosto" className="cartao flex flex-col gap-3">
              {aberta && !cadastrando && (
                <CameraDoCheckin
                  candidatos={candidatos}
                  ocupada={registrando}
                  aoIdentificar={rosto => void identificar(rosto)}
                />
              )}
              {ultimo && (
                <Aviso gravidade={ultimo.entrou ? 'certo' : 'atencao'} papel="status">
                  {ultimo.frase}
                </Aviso>
              )}
              {modelos.erro && <Aviso gravidade="impede">{modelos.erro}</Aviso>}
              <Botao
                variante={aberta ? 'secundario' : 'primario'}
                className="min-h-12"
                icone={aberta ? <CameraOff aria-hidden size={18} /> : <Camera aria-hidden size={18} />}
                disabled={!modelos.prontos}
                onClick={() => abrirCamera(!aberta)}
              >
                {aberta ? 'Fechar a câmera' : modelos.prontos ? 'Abrir a câmera' : 'Preparando o reconhecimento…'}
              </Botao>
            </section>
          )}
          <AguardarLeitura leitura={estadoDasLeituras(presencas)} oQue="quem está na casa">
            <ConferenciaDaCasa
              key={evento.id}
              evento={evento}
              presencas={daNoite}
              prestadores={prestadores}
              lendoFichas={dasFichas.carregando}
            />
          </AguardarLeitura>
        </div>
      )}
      {cadastrando && (
        <JanelaDoCadastroRapido prestadores={prestadores} rostos={rostos} aoFechar={() => setCadastrando(false)} />
      )}
    </div>
  )
}
