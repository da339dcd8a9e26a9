/*
 * Warns that a provider's record lacks required data and offers the way to complete it. The
 * missing fields come already worked out from the parent; whether there is a face then decides the
 * path. With a face, the person can finish through the public update link, which is read from the
 * settings; without one, the face block comes first, because that link identifies the person by
 * face.
 */
import type { Prestador } from '@/cadastro/prestador'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { BotaoCopiarLink } from '@/ponto/aparelhos/BotaoCopiarLink'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { camposEmFalta } from '../ajustes/cadastroExigido'
import { conjuntoDe, type LinksDosEventos } from '../links/conjuntoDeLinks'
import { enderecoDoLink } from '../links/enderecos'
import { BlocoDoRostoNaFicha } from './BlocoDoRostoNaFicha'

function LinkParaCompletar() {
  const { ator } = useAuth()
  const { data, carregando } = useDoc('config', 'eventos_links')
  const { atual } = conjuntoDe(data as LinksDosEventos | null, 'atualizacao')
  // Waiting in silence keeps the message about there being no link from flashing up while the
  // settings are still being read.
  if (carregando) return null
  if (!atual)
    return <p className="mt-2">Não há um link de atualização no ar: crie um em "Links públicos de cadastro".</p>
  return (
    <p className="mt-2">
      <BotaoCopiarLink
        link={enderecoDoLink('atualizacao', ator?.orgId ?? '', atual)}
        deQue="atualização"
        rotulo="Copiar o link de atualização"
      />
    </p>
  )
}

interface Props {
  prestador: Prestador
  /**
   * Expected to be non-empty: the heading counts it, so an empty list would read "faltam 0 dados".
   * Fields required by law get the graver badge.
   */
  faltas: ReturnType<typeof camposEmFalta>
  temRosto: boolean
  editavel: boolean
}

/** O rosto que falta tira-se ali mesmo. */
export function RostoQueFalta({ prestador, editavel }: Pick<Props, 'prestador' | 'editavel'>) {
  // The explanation is shown to whoever opens the record, but the capture block needs three
  // things: an editable record, a signed-in user and the right to read the whole face collection,
  // which that block queries.
  const { ator } = useAuth()
  return (
    <>
      <p className="my-2">
        Falta o rosto: tire a foto aqui, ou junte uma que a pessoa mandou. Depois disso, o link de atualização funciona.
      </p>
      {editavel && ator && leColecaoInteira('biometria_eventos', ator) && <BlocoDoRostoNaFicha prestador={prestador} />}
    </>
  )
}

export const CadastroIncompleto = ({ prestador, faltas, temRosto, editavel }: Props) => (
  <Aviso>
    <p className="font-medium">
      Cadastro incompleto — {faltas.length === 1 ? 'falta 1 dado' : `faltam ${faltas.length} dados`}
    </p>
    <p className="my-1 flex flex-wrap gap-1.5">
      {faltas.map(({ id, rotulo, porLei }) => (
        <Selo key={id} tom={porLei ? 'grave' : 'atencao'}>
          {rotulo}
          {porLei && ' (lei)'}
        </Selo>
      ))}
    </p>
    {temRosto ? (
      <>
        <p>
          Dá para preencher aqui na edição, ou mandar o <b>link de atualização</b> para a própria pessoa completar — ela
          confirma pelo rosto e não precisa de você.
        </p>
        <LinkParaCompletar />
      </>
    ) : (
      <RostoQueFalta prestador={prestador} editavel={editavel} />
    )}
  </Aviso>
)
