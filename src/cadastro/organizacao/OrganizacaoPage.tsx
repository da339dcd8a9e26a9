import { Activity, type ReactNode, useState } from 'react'
import { useSearchParams } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { useParametrosDP } from '../parametros'
import { CargosESalarios } from './CargosESalarios'
import { ConviteDeBoasVindas } from './ConviteDeBoasVindas'
import { GruposDaEmpresa } from './GruposDaEmpresa'
import { IntervaloDoGps } from './IntervaloDoGps'
import { SetoresEPostos } from './SetoresEPostos'

const ABAS = [
  { valor: 'setores', rotulo: 'Setores e postos' },
  { valor: 'cargos', rotulo: 'Cargos e salários' },
  { valor: 'grupos', rotulo: 'Grupos de permissões' },
  { valor: 'convite', rotulo: 'Convite de boas-vindas' },
  { valor: 'gps', rotulo: 'GPS dos aparelhos' },
] as const

type Aba = (typeof ABAS)[number]['valor']

const lerAba = (valor: string | null): Aba => ABAS.find(aba => aba.valor === valor)?.valor ?? 'setores'

/** Cargos, setores e o resto do que vale para a empresa inteira. */
export function OrganizacaoPage() {
  const { ator } = useAuth()
  const parametros = useParametrosDP()
  const [endereco, setEndereco] = useSearchParams()
  const aba = lerAba(endereco.get('aba'))
  const [abertas, setAbertas] = useState<ReadonlySet<Aba>>(new Set())
  if (!abertas.has(aba)) setAbertas(new Set([...abertas, aba]))

  const podeGravar = ator !== null && atorPode(ator, 'dpParametros')
  const telas: Record<Aba, ReactNode> = {
    setores: <SetoresEPostos parametros={parametros} podeGravar={podeGravar} />,
    cargos: <CargosESalarios parametros={parametros} podeGravar={podeGravar} />,
    grupos: <GruposDaEmpresa />,
    convite: <ConviteDeBoasVindas parametros={parametros} podeGravar={podeGravar} />,
    gps: <IntervaloDoGps parametros={parametros} podeGravar={podeGravar} />,
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Cargos, Setores & Grupos"
        subtitulo="O que a empresa inteira usa: os cargos com salário, os setores, os grupos de acesso e o convite."
      />
      <Segmentos
        rotulo="Partes da organização"
        valor={aba}
        opcoes={ABAS}
        aoMudar={nova =>
          setEndereco(
            atual => {
              atual.set('aba', nova)
              return atual
            },
            { replace: true },
          )
        }
      />
      {parametros.erro && (
        <Aviso gravidade="impede" papel="alert">
          Não consegui ler os ajustes da empresa, e salvar por cima apagaria o que está guardado: {parametros.erro}
        </Aviso>
      )}
      {!podeGravar && aba !== 'grupos' && (
        <Aviso gravidade="info">Você pode consultar. Quem muda é quem tem a permissão “Mudar os Parâmetros DP”.</Aviso>
      )}
      {ABAS.filter(({ valor }) => abertas.has(valor)).map(({ valor }) => (
        // O que se começou a mudar numa aba continua lá depois de olhar outra.
        <Activity key={valor} mode={valor === aba ? 'visible' : 'hidden'}>
          {telas[valor]}
        </Activity>
      ))}
    </Pagina>
  )
}
