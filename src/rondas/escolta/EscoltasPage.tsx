/*
 * Shows either the list of escort missions or a single open one, depending on whether
 * useRegistroAberto holds an id, and adds the editor to whichever is on screen. The open document
 * is read by that id and normalized before the mission view gets it. The permission to act is
 * worked out once here and handed to both views.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { cuidaDasEscoltas } from './direitos'
import { ListaDeMissoes } from './ListaDeMissoes'
import { normalizarEscolta } from './normalizar'
import { EditorDaMissao } from './planejar/EditorDaMissao'
import { MissaoDaCentral } from './seguir/MissaoDaCentral'
import type { Escolta } from './tipos'

export function EscoltasPage() {
  const { ator } = useAuth()
  const podeAgir = !!ator && cuidaDasEscoltas(ator)
  const { aberto, abrir, voltar } = useRegistroAberto('missao')
  // There are two levels of null: the outer one means the editor is closed, while an object whose
  // escolta is null opens it for a new mission.
  const [emEdicao, setEmEdicao] = useState<{ escolta: Escolta | null } | null>(null)
  const { data, carregando, erro, semCopia } = useDoc('escoltas', aberto)
  // Stays null until there is both an id and data. The page then shows the skeleton while loading,
  // and the reason for the absence once loading has ended.
  const missao = aberto && data ? normalizarEscolta(data, aberto) : null

  return (
    <Pagina>
      {aberto ? (
        <>
          {missao && (
            <MissaoDaCentral
              key={missao.id}
              escolta={missao}
              podeAgir={podeAgir}
              aoEditar={() => setEmEdicao({ escolta: missao })}
              aoVoltar={voltar}
            />
          )}
          {!missao && carregando && <Esqueleto linhas={4} altura="h-24" />}
          {!missao && !carregando && (
            <Vazio
              titulo={porQueNaoAparece(
                { erro, semCopia },
                'esta missão',
                'Esta missão não existe, ou o seu acesso não a alcança.',
              )}
              acao={<Botao onClick={voltar}>Ver as escoltas</Botao>}
            />
          )}
        </>
      ) : (
        <>
          <TituloDaPagina
            acoes={
              podeAgir && (
                <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setEmEdicao({ escolta: null })}>
                  Nova missão
                </Botao>
              )
            }
          />
          <ListaDeMissoes podeAgir={podeAgir} aoAbrir={abrir} />
        </>
      )}
      {emEdicao && (
        <EditorDaMissao
          {...emEdicao}
          aoFechar={() => setEmEdicao(null)}
          aoSalvar={id => {
            setEmEdicao(null)
            // A newly created mission is opened after saving. Editing the open one gives back the
            // same id, and there is nothing to open again.
            if (id !== aberto) abrir(id)
          }}
        />
      )}
    </Pagina>
  )
}
