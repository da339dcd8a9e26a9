import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { BotaoCopiarLink } from '@/ponto/aparelhos/BotaoCopiarLink'
import { useAuth } from '@/sessao/contexto'
import type { camposEmFalta } from '../ajustes/cadastroExigido'
import { conjuntoDe, type LinksDosEventos } from '../links/conjuntoDeLinks'
import { enderecoDoLink } from '../links/enderecos'

function LinkParaCompletar() {
  const { ator } = useAuth()
  const { data, carregando } = useDoc('config', 'eventos_links')
  const { atual } = conjuntoDe(data as LinksDosEventos | null, 'atualizacao')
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

export const CadastroIncompleto = ({ faltas }: { faltas: ReturnType<typeof camposEmFalta> }) => (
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
    <p>
      Dá para preencher aqui na edição, ou mandar o <b>link de atualização</b> para a própria pessoa completar — ela
      confirma pelo rosto e não precisa de você.
    </p>
    <LinkParaCompletar />
  </Aviso>
)
