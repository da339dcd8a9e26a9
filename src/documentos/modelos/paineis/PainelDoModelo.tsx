/*
 * Edits the template settings that lie outside its blocks and questions, from its type to the note
 * at the foot. The fields are controlled by modelo: a change is merged into a copy, and the whole
 * template goes to mudar. The session data serves only to decide whether the closing paragraph
 * shows a link or plain text.
 */
import type { Empresa } from '@/cadastro/tipos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { ALVOS, limitesDoModelo, type ModeloDeDocumento, SETORES_DO_MODELO, TIPOS_DE_DOCUMENTO } from '../modelo'

interface Props {
  modelo: ModeloDeDocumento
  /**
   * The description and the note send a fixed name, 'desc' or 'rodape', as second argument because
   * they are typed; the selections send none.
   */
  mudar: (modelo: ModeloDeDocumento, texto?: string) => void
  /**
   * May include inactive companies. The selection hides those whose ativo is false, except the one
   * this template already has, so an old choice still shows its name. A company without ativo
   * counts as active.
   */
  empresas: readonly Empresa[]
}

export function PainelDoModelo({ modelo, mudar, empresas }: Props) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // A shallow merge, so fields not mentioned keep their values. The selections work with strings,
  // hence the conversions at the edges: '' stands for no company and is stored as null, and the
  // copies go back to a number, with '2' giving 2 and anything else 1.
  const trocar = (mudanca: Partial<ModeloDeDocumento>, texto?: string) => mudar({ ...modelo, ...mudanca }, texto)
  return (
    <div className="flex flex-col gap-3.5">
      <CampoForm label="Tipo">
        <Selecao value={modelo.tipo} opcoes={TIPOS_DE_DOCUMENTO} aoEscolher={tipo => trocar({ tipo })} />
      </CampoForm>
      <CampoForm label="Setor">
        <Selecao value={modelo.setor} opcoes={SETORES_DO_MODELO} aoEscolher={setor => trocar({ setor })} />
      </CampoForm>
      <CampoForm label="Sobre quem é" hint={ALVOS[modelo.alvo].dica}>
        <Selecao value={modelo.alvo} opcoes={ALVOS} aoEscolher={alvo => trocar({ alvo })} />
      </CampoForm>
      <CampoForm label="Empresa que assina" hint="A marca e o CNPJ que saem no papel.">
        <Selecao
          value={modelo.empresaId ?? ''}
          vazio="Escolher ao emitir"
          opcoes={empresas.filter(({ id, ativo }) => ativo !== false || id === modelo.empresaId)}
          ordenar
          aoEscolher={empresaId => trocar({ empresaId: empresaId || null })}
        />
      </CampoForm>
      <CampoForm label="Vias">
        <Selecao
          value={String(modelo.vias)}
          opcoes={{ 1: '1 via', 2: '2 vias, cada uma em sua folha' }}
          aoEscolher={vias => trocar({ vias: Number(vias) === 2 ? 2 : 1 })}
        />
      </CampoForm>
      <CampoForm label="Descrição" hint="Aparece na lista, para quem vai escolher.">
        <CampoTexto
          maxLength={limitesDoModelo.descricao}
          value={modelo.descricao}
          aoMudar={descricao => trocar({ descricao }, 'desc')}
        />
      </CampoForm>
      <CampoForm label="Nota no pé" hint="Pequena, no fim da folha. Opcional.">
        <CaixaDeTexto
          rows={2}
          maxLength={limitesDoModelo.rodape}
          value={modelo.rodape}
          aoMudar={rodape => trocar({ rodape }, 'rodape')}
        />
      </CampoForm>
      <p className="text-xs text-slate-600">
        O cabeçalho, o rodapé e as cores vêm de{' '}
        {podeAbrir(role, 'central-layout', permissoes, isSuperAdmin) ? (
          <LinkDeRota to="/app/central-layout">Aparência dos papéis</LinkDeRota>
        ) : (
          'Aparência dos papéis'
        )}
        .
      </p>
    </div>
  )
}
