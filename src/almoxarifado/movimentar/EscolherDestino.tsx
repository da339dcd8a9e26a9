/*
 * Picks who or what receives material: a person, a post or a sector typed by name. The chosen type
 * is local state, while the destination itself belongs to the parent. A person or post is picked
 * by id and turned into a full destination by the functions in `destinos`; a sector is built here
 * from the typed text. Changing type clears the destination before a new one is chosen.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { comPontos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import type { DestinosDoAlmoxarifado } from './useDestinosDoAlmoxarifado'

type TipoDeDestino = DestinoDoAlmoxarifado['tipo']

const TIPOS_DE_DESTINO: readonly { valor: TipoDeDestino; rotulo: string }[] = [
  { valor: 'pessoa', rotulo: 'Pessoa' },
  { valor: 'posto', rotulo: 'Posto' },
  { valor: 'setor', rotulo: 'Setor' },
]

interface Props {
  rotulo: string
  erro?: string | false | null
  dica?: ReactNode
  destinos: DestinosDoAlmoxarifado
  valor: DestinoDoAlmoxarifado | null
  /**
   * Receives null when the type changes, the choice is cleared or the sector name is emptied.
   */
  aoMudar: (destino: DestinoDoAlmoxarifado | null) => void
  /** Um setor gasta o que recebe: dele nada volta. */
  comSetor?: boolean
  /** Quem já saiu ainda devolve o que tem. */
  comDesligados?: boolean
}

export function EscolherDestino({
  rotulo,
  erro,
  dica,
  destinos,
  valor,
  aoMudar,
  comSetor = true,
  comDesligados = false,
}: Props) {
  // Kept apart from `valor` because a null destination no longer tells which type was selected.
  // The initial type comes from the value, or is a person when there is none.
  const [tipo, setTipo] = useState<TipoDeDestino>(valor?.tipo ?? 'pessoa')
  const { pessoas, postos, erroDasPessoas } = destinos
  // Empty for a sector or for no choice, which the picker shows as nothing selected.
  const escolhido = valor?.tipo === 'pessoa' ? valor.funcionarioId : valor?.tipo === 'posto' ? valor.postoId : ''

  // Someone who left, or an inactive post, is hidden unless `comDesligados` is set or it is the
  // current choice. With A active, B gone and B selected, both are offered; once A is selected
  // instead, B leaves the list. Without that exception an existing choice would have no option to
  // show.
  const opcoes = useMemo(
    () =>
      tipo === 'pessoa'
        ? pessoas
            .filter(({ id, desligado }) => comDesligados || !desligado || id === escolhido)
            .map(({ id, nome, matricula, cargo, postoNome, desligado }) => ({
              id,
              nome,
              detalhe: comPontos(matricula && `mat. ${matricula}`, cargo, postoNome),
              inativo: desligado,
            }))
        : postos
            .filter(({ id, ativo }) => comDesligados || ativo || id === escolhido)
            .map(({ id, nome, clienteNome, ativo }) => ({
              id,
              nome,
              detalhe: clienteNome ?? undefined,
              inativo: !ativo,
            })),
    [tipo, pessoas, postos, comDesligados, escolhido],
  )

  return (
    <div className="flex flex-col gap-2">
      <Segmentos
        rotulo="Tipo de destino"
        valor={tipo}
        opcoes={comSetor ? TIPOS_DE_DESTINO : TIPOS_DE_DESTINO.filter(({ valor: um }) => um !== 'setor')}
        aoMudar={novo => {
          // The type and the destination change together, so a post's id is not left selected
          // under people. The picker is also keyed by type and starts afresh between person and
          // post.
          setTipo(novo)
          aoMudar(null)
        }}
      />
      <GrupoForm label={rotulo} required error={erro} hint={dica}>
        {tipo === 'setor' ? (
          <CampoTexto
            aria-label="Nome do setor"
            placeholder="Escritório, manutenção…"
            maxLength={120}
            value={valor?.tipo === 'setor' ? valor.nome : ''}
            aoMudar={nome => aoMudar(nome ? { tipo: 'setor', nome } : null)}
          />
        ) : (
          <SeletorPessoa
            key={tipo}
            rotulo={tipo === 'pessoa' ? 'Pessoa' : 'Posto'}
            placeholder={tipo === 'pessoa' ? 'Nome ou matrícula…' : 'Nome do posto…'}
            opcoes={opcoes}
            semNinguem={tipo === 'posto' ? SEM_CADASTRO.posto : undefined}
            valor={escolhido}
            permiteVazio
            aoMudar={id =>
              aoMudar(id ? (tipo === 'pessoa' ? destinos.destinoDaPessoa(id) : destinos.destinoDoPosto(id)) : null)
            }
          />
        )}
      </GrupoForm>
      {tipo === 'pessoa' && erroDasPessoas && (
        <Aviso papel="alert">Não consegui ler as pessoas: {erroDasPessoas.replace(/\.$/, '')}.</Aviso>
      )}
    </div>
  )
}
